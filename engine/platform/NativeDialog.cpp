#include "engine/platform/NativeDialog.h"

#include <SDL2/SDL.h>
#include <pthread.h>
#include <sys/prctl.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <deque>
#include <sstream>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/platform/Platform.h"
#include "engine/time/FrameLoop.h"

namespace engine {

namespace {

struct OpenQuestion : NativeDialog::Question {
  Reply<const std::string&> answer;
};

std::deque<OpenQuestion> questions;
NativeDialog::Answerer answerer;

bool isWaitingForPerson = false;

bool HasPerson() {
  if (Application::IsPlay()) return false;
  const char* driver = SDL_GetCurrentVideoDriver();
  return driver && std::string_view(driver) != "offscreen" && std::string_view(driver) != "dummy";
}

void Answer(std::string pressed) {
  auto answer = questions.front().answer;
  questions.pop_front();
  isWaitingForPerson = false;
  answer(pressed);
}

void AnswerNext() {
  if (questions.empty()) return;
  const OpenQuestion& question = questions.front();
  if (!answerer && !HasPerson()) {
    Log::Info("Nobody is here to answer \"" + question.title + "\": " + question.buttons.back());
    return Answer(question.buttons.back());
  }
  const std::string pressed = answerer ? answerer(question.title, question.buttons) : "";
  isWaitingForPerson = true;
  if (!pressed.empty()) Answer(pressed);
}

AtStage answer(Stage::Deliveries, AnswerNext, 1);
AtStage reset(Stage::Reset, [] {
  questions.clear();
  isWaitingForPerson = false;
  answerer = nullptr;
});

}  // namespace

void NativeDialog::Ask(const std::string& title, const std::string& text,
                       const std::vector<std::string>& buttons, Reply<const std::string&> answer) {
  questions.push_back({{title, text, buttons}, answer});
  if (buttons.empty()) questions.back().buttons = {"OK"};
}

bool NativeDialog::IsAsking() { return !questions.empty(); }

const NativeDialog::Question* NativeDialog::Waiting() {
  return isWaitingForPerson ? &questions.front() : nullptr;
}

void NativeDialog::Press(size_t button) {
  if (const Question* question = Waiting()) Answer(question->buttons.at(button));
}

void NativeDialog::ShowError(const std::string& title, const std::string& text) {
  if (isatty(STDERR_FILENO)) return;
  // SDL catches both, and its message box ignores them.
  std::signal(SIGINT, SIG_DFL);
  std::signal(SIGTERM, SIG_DFL);
  // On X11 it is shown by a child process, which would stay when this one is killed.
  pthread_atfork(nullptr, nullptr, [] { prctl(PR_SET_PDEATHSIG, SIGTERM); });
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), text.c_str(), nullptr);
}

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
