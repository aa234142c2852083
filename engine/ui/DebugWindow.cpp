/*
 * Puts developer windows on the screen through Dear ImGui. The first DebugWindow of a frame calls
 * Begin, which sets ImGui up once, hands it the input and opens its frame; the methods then pass
 * their arguments on. Draw, registered as a screen overlay, closes that frame and turns ImGui's
 * triangles into a DrawList. The flag isDescribed links the two: Begin sets it, Draw clears it,
 * and without a window neither does any work. ImGui counts y from the top and the engine from the
 * bottom, so mouse, windows and vertices are flipped on the way.
 */
#include "engine/ui/DebugWindow.h"

#include <imgui.h>

#include <cstring>

#include "engine/input/Input.h"
#include "engine/render/Material.h"
#include "engine/render/Screen.h"
#include "engine/render/internal/DrawList.h"
#include "engine/time/Time.h"

namespace engine {

namespace {

bool isDescribed = false;  // in this frame, by any window

void ReadInput(ImGuiIO& io) {
  // A finger that goes is let go where it was.
  const Touch* touch = Input::Pointers().empty() ? nullptr : &Input::Pointers()[0];
  const Vector2 place = touch ? touch->position : Input::MousePosition();
  io.MousePos = {place.x, io.DisplaySize.y - place.y};
  io.MouseDown[0] = touch && touch->phase != Touch::Phase::Ended;
  io.MouseWheel = Input::WheelTurned();

  // The keys that it wants to know, by the numbers that keys have here.
  for (const auto& [wanted, key] :
       std::initializer_list<std::pair<ImGuiKey, Key>>{{ImGuiKey_Backspace, Key::Backspace},
                                                       {ImGuiKey_Delete, Key::Delete},
                                                       {ImGuiKey_Enter, Key::Return},
                                                       {ImGuiKey_Escape, Key::Escape},
                                                       {ImGuiKey_LeftArrow, Key::Left},
                                                       {ImGuiKey_RightArrow, Key::Right},
                                                       {ImGuiKey_UpArrow, Key::Up},
                                                       {ImGuiKey_DownArrow, Key::Down},
                                                       {ImGuiKey_Home, Key::Home},
                                                       {ImGuiKey_End, Key::End},
                                                       {ImGuiKey_Tab, Key::Tab}}) {
    // KeyMap tells ImGui which entry of KeysDown belongs to its key, so the engine's key numbers
    // must stay below the size of that array.
    io.KeyMap[wanted] = int(key);
    io.KeysDown[int(key)] = Input::Held(key);
  }
  if (!io.WantTextInput) return;
  const bool isLarge = Input::Held(Key::LeftShift) || Input::Held(Key::RightShift);
  for (int i = 0; i < 26; ++i) {
    // Counts on A to Z having consecutive numbers in Key: i = 2 is C with shift, c without.
    if (Input::Pressed(Key(int(Key::A) + i))) io.AddInputCharacter(unsigned((isLarge ? 'A' : 'a') + i));
  }
  for (int i = 0; i < 10; ++i) {
    if (Input::Pressed(Key(int(Key::Digit0) + i))) io.AddInputCharacter(unsigned('0' + i));
  }
  for (const auto& [key, character] : std::initializer_list<std::pair<Key, char>>{
           {Key::Space, ' '}, {Key::Period, '.'}, {Key::Comma, ','}, {Key::Minus, '-'}, {Key::Slash, '/'}}) {
    if (Input::Pressed(key)) io.AddInputCharacter(unsigned(character));
  }
}

void Begin() {
  if (isDescribed) return;
  isDescribed = true;
  static Texture* letters = nullptr;
  if (!letters) {
    ImGui::CreateContext();
    // No settings file: where windows were dragged is forgotten when the program ends.
    ImGui::GetIO().IniFilename = nullptr;
    unsigned char* coverage = nullptr;
    int width = 0, height = 0;
    ImGui::GetIO().Fonts->GetTexDataAsAlpha8(&coverage, &width, &height);
    letters = new Texture(width, height);
    const std::span<Color32> texels = letters->WriteTexels();
    // Its pictures begin in the upper left corner.
    for (int y = 0; y < height; ++y) {
      // Row 0 of the atlas goes to row height - 1, as textures here begin at the bottom. White
      // with the coverage as alpha lets the vertex color tint the letters.
      for (int x = 0; x < width; ++x)
        texels[size_t(height - 1 - y) * width + x] = {255, 255, 255, *coverage++};
    }
    ImGui::GetIO().Fonts->SetTexID(letters);
  }
  ImGuiIO& io = ImGui::GetIO();
  io.DisplaySize = {float(Screen::Width()), float(Screen::Height())};
  // Whole steps, at least 1: a height of 1080 gives 1.8, rounded to 2; 800 gives 1.
  io.FontGlobalScale = std::max(1.0f, std::round(io.DisplaySize.y / 600));
  // ImGui demands a time above zero, and a frame may have none.
  io.DeltaTime = std::max(1e-4f, Time::UnscaledDelta());
  ReadInput(io);
  ImGui::NewFrame();
}

void Draw(RenderTexture& picture) {
  // Without Begin there was no NewFrame, and Render must not run.
  if (!isDescribed) return;
  isDescribed = false;
  ImGui::Render();
  static const Material plain("Picture");
  const Vector2 size = picture.Size();
  DrawList list;
  const ImDrawData& all = *ImGui::GetDrawData();
  for (int i = 0; i < all.CmdListsCount; ++i) {
    const ImDrawList& window = *all.CmdLists[i];
    for (const ImDrawCmd& part : window.CmdBuffer) {
      // ClipRect holds left, top, right and bottom, so its bottom becomes min.y: 100 to 300 in a
      // picture 600 high becomes 300 to 500.
      const Rect clip{{part.ClipRect.x, size.y - part.ClipRect.w},
                      {part.ClipRect.z, size.y - part.ClipRect.y}};
      const Paint paint{
          .material = &plain, .texture = static_cast<const Texture*>(part.GetTexID()), .clip = &clip};
      // One vertex for each index, without sharing: a rectangle of four corners and six indices
      // takes six vertices, numbered in order.
      const DrawList::Run run = list.Add(paint, part.ElemCount, part.ElemCount);
      for (unsigned at = 0; at < part.ElemCount; ++at) {
        const ImDrawVert& corner =
            window.VtxBuffer[int(part.VtxOffset + window.IdxBuffer[int(part.IdxOffset + at)])];
        // ImGui packs red into the lowest byte. The uv is flipped below to fit the atlas, which
        // Begin turned over.
        const ImU32 c = corner.col;
        run.vertices[at] = {{corner.pos.x, size.y - corner.pos.y},
                            {corner.uv.x, 1 - corner.uv.y},
                            {uint8_t(c), uint8_t(c >> 8), uint8_t(c >> 16), uint8_t(c >> 24)},
                            run.values};
        run.indices[at] = run.first + at;
      }
    }
  }
  list.Draw({.projection = Matrix::Orthographic(0, size.x, 0, size.y, -1, 1)}, picture, {{0, 0}, size});
}

// The constant is there for its initialiser, which registers Draw; the comma makes the value true.
const bool isAnnounced = (Screen::AddOverlay(1000, Draw), true);

}  // namespace

DebugWindow::DebugWindow(std::string_view title, const Rect& place) {
  Begin();
  // A rectangle without width means no place. With one, position and size are set in each frame,
  // so dragging does not last.
  const bool isPlaced = place.Width() > 0;
  if (isPlaced) {
    ImGui::SetNextWindowPos({place.min.x, float(Screen::Height()) - place.max.y});
    ImGui::SetNextWindowSize({place.Width(), place.Height()});
  }
  // ImGui wants text that ends in a zero, which a string_view does not promise, hence the copy.
  // Windows of the same title are one window to ImGui.
  ImGui::Begin(std::string(title).c_str(), nullptr,
               isPlaced ? ImGuiWindowFlags_NoScrollbar : ImGuiWindowFlags_AlwaysAutoResize);
}

// ImGui wants End whatever Begin returned, so it is tied to the object's life.
DebugWindow::~DebugWindow() { ImGui::End(); }

void DebugWindow::Text(std::string_view text, Color color) {
  ImGui::PushStyleColor(ImGuiCol_Text, {color.r, color.g, color.b, color.a});
  ImGui::TextUnformatted(text.data(), text.data() + text.size());
  ImGui::PopStyleColor();
}

// The one font has no bold face: the text is drawn twice, a pixel apart.
void DebugWindow::BoldText(std::string_view text) {
  const ImVec2 place = ImGui::GetCursorPos();
  Text(text);
  MoveTo({place.x + 1, place.y});
  Text(text);
}

bool DebugWindow::Button(std::string_view label, Vector2 size, Color color) {
  ImGui::PushStyleColor(ImGuiCol_Text, {color.r, color.g, color.b, color.a});
  const bool isClicked = ImGui::Button(std::string(label).c_str(), {size.x, size.y});
  ImGui::PopStyleColor();
  return isClicked;
}

bool DebugWindow::Toggle(std::string_view label, bool& value) {
  return ImGui::Checkbox(std::string(label).c_str(), &value);
}

bool DebugWindow::Slider(std::string_view label, float& value, float minimum, float maximum, float width) {
  if (width > 0) ImGui::SetNextItemWidth(width);
  return ImGui::SliderFloat(std::string(label).c_str(), &value, minimum, maximum);
}

bool DebugWindow::Field(std::string_view label, float& value, float width) {
  if (width > 0) ImGui::SetNextItemWidth(width);
  return ImGui::InputFloat(std::string(label).c_str(), &value);
}

bool DebugWindow::Field(std::string_view label, std::string& value, int lines) {
  // One buffer serves all text fields, as it is filled from value in each call. It holds 4095
  // bytes and the closing zero.
  static char written[4096];
  const size_t length = std::min(value.size(), sizeof(written) - 1);
  std::memcpy(written, value.data(), length);
  written[length] = 0;
  const std::string name(label);
  const bool isChanged = lines > 1
                             ? ImGui::InputTextMultiline(name.c_str(), written, sizeof(written),
                                                         {0, ImGui::GetTextLineHeight() * float(lines + 1)})
                             : ImGui::InputText(name.c_str(), written, sizeof(written));
  if (isChanged) value = written;
  return isChanged;
}

void DebugWindow::Picture(const Texture& texture, Vector2 size) {
  // ImGui takes a pointer without const, and Draw adds the const again. The pointer is all that is
  // kept, so the texture must live until Draw.
  ImGui::Image(const_cast<Texture*>(&texture), {size.x, size.y});
}

void DebugWindow::Space(float height) { ImGui::Dummy({0, height}); }

void DebugWindow::MoveTo(Vector2 place) { ImGui::SetCursorPos({place.x, place.y}); }

void DebugWindow::SameRow() { ImGui::SameLine(); }

void DebugWindow::BeginArea(std::string_view name, Vector2 size) {
  ImGui::BeginChild(std::string(name).c_str(), {size.x, size.y}, true);
}

// Due once for each BeginArea, before the window ends.
void DebugWindow::EndArea() { ImGui::EndChild(); }

}  // namespace engine
