#include "engine/platform/NativeDialog.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <deque>
#include <sstream>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/platform/Platform.h"
#include "engine/time/FrameLoop.h"

namespace engine {

namespace {

struct OpenQuestion {
  std::string title, text;
  std::vector<std::string> buttons;
  Reply<const std::string&> answer;
};

std::deque<OpenQuestion> questions;
NativeDialog::Answerer answerer;

bool HasPerson() {
  if (Application::IsPlay()) return false;
  const char* driver = SDL_GetCurrentVideoDriver();
  return driver && std::string_view(driver) != "offscreen" && std::string_view(driver) != "dummy";
}

// Stands still until a button is pressed.
std::string AskPerson(const OpenQuestion& question) {
  std::vector<SDL_MessageBoxButtonData> buttons;
  for (const std::string& text : question.buttons) buttons.push_back({0, int(buttons.size()), text.c_str()});
  buttons.front().flags = SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT;
  buttons.back().flags |= SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT;
  SDL_MessageBoxData box{};
  box.flags = SDL_MESSAGEBOX_INFORMATION | SDL_MESSAGEBOX_BUTTONS_LEFT_TO_RIGHT;
  box.title = question.title.c_str();
  box.message = question.text.c_str();
  box.numbuttons = int(buttons.size());
  box.buttons = buttons.data();
  int pressed = -1;
  if (SDL_ShowMessageBox(&box, &pressed) != 0) {
    Log::Error("The question \"" + question.title + "\" cannot be shown: " + SDL_GetError());
  }
  FrameLoop::ForgetLostTime();
  return pressed >= 0 ? question.buttons[size_t(pressed)] : question.buttons.back();
}

void AnswerNext() {
  if (questions.empty()) return;
  const OpenQuestion& question = questions.front();
  std::string pressed;
  if (answerer) {
    pressed = answerer(question.title, question.buttons);
    if (pressed.empty()) return;
  } else if (HasPerson()) {
    pressed = AskPerson(question);
  } else {
    pressed = question.buttons.back();
    Log::Info("Nobody is here to answer \"" + question.title + "\": " + pressed);
  }
  auto answer = question.answer;
  questions.pop_front();
  answer(pressed);
}

AtStage answer(Stage::Deliveries, AnswerNext, 1);
AtStage reset(Stage::Reset, [] {
  questions.clear();
  answerer = nullptr;
});

}  // namespace

void NativeDialog::Ask(const std::string& title, const std::string& text,
                       const std::vector<std::string>& buttons, Reply<const std::string&> answer) {
  questions.push_back({title, text, buttons, answer});
  if (buttons.empty()) questions.back().buttons = {"OK"};
}

bool NativeDialog::IsAsking() { return !questions.empty(); }

void NativeDialog::SetAnswerer(Answerer newAnswerer) { answerer = std::move(newAnswerer); }

void NativeDialog::AnswerFromFile(const std::filesystem::path& file) {
  std::vector<std::pair<std::string, std::string>> answers;
  std::istringstream lines(ReadWholeFile(file));
  for (std::string line; std::getline(lines, line);) {
    size_t colon = line.rfind(": ");
    if (colon != std::string::npos) answers.emplace_back(line.substr(0, colon), line.substr(colon + 2));
  }
  SetAnswerer([answers](const std::string& title, const std::vector<std::string>& buttons) mutable {
    auto found = std::find_if(answers.begin(), answers.end(),
                              [&](const auto& answer) { return answer.first == title; });
    if (found == answers.end()) return buttons.back();
    std::string button = found->second;
    answers.erase(found);
    return button;
  });
}

}  // namespace engine
