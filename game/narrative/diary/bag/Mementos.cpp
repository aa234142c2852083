/*
 * Shows a grid of found pictures, keeps one selected, and opens a sheet with its title, text and
 * large image. OnFrame drives it while the tab is open: an open sheet takes the input first,
 * otherwise the interact button opens it and the stick moves the selection. The stick chooses by
 * position on screen through MoveSelection, while the Increase and Decrease methods walk the row
 * and column counters; neither way updates the state of the other. Each picture must carry a
 * Memento component, which is read without a check.
 */
#include <algorithm>

#include "engine/ui/Text.h"
#include "game/common/InputNames.h"
#include "game/narrative/diary/bag/BagTab.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

/// Beside each picture of a Mementos panel.
class Memento : public Component {
 public:
  std::string title, description;
  Ref<Sprite> imageBig;
  Ref<SceneObject> outline;  ///< a frame, shown while it is selected
  int row = 0, column = 0;
};

COMPONENT(Memento, Component) {
  FIELD(title);
  FIELD(description);
  FIELD(imageBig);
  FIELD(outline);
  FIELD(row);
  FIELD(column);
}

/// A grid of keepsakes, of which those with an active object were found, and a sheet that describes one.
class Mementos : public SteeredBagTab {
 public:
  struct Row {
    std::vector<Ref<Image>> columns;
  };

  std::vector<Row> rows;
  Ref<RectTransform> mementoDescription;
  Ref<Text> mementoText, mementoTitle, mementoOverviewTitle;
  Ref<Image> mementoImageBig;

  bool showingDescription = false;
  int rowCounter = 0, columnCounter = 0;
  Ref<Image> selectedMemento;

  void Activate() override;
  void Deactivate() override;
  void TransitionInSeparate(bool animate) override { ChangeAllColors(Color::White(), animate); }
  void TransitionOutSeparate(bool animate) override { ChangeAllColors(shadowColor, animate); }
  void ShowDescription();
  void HideDescription();
  void UnlockMemento(const std::string& mementoId);
  std::vector<std::string> GetAllMementoIds() const;

  // Each moves the counters to the next picture that was found, and answers it; none where there is none.
  Ref<Image> IncreaseHorizontal() { return Step(columnCounter, rowCounter, 1); }
  Ref<Image> DecreaseHorizontal() { return Step(columnCounter, rowCounter, -1); }
  Ref<Image> IncreaseVertical() { return Step(rowCounter, columnCounter, 1); }
  Ref<Image> DecreaseVertical() { return Step(rowCounter, columnCounter, -1); }

  void OnFrame() override;

 private:
  std::vector<Ref<Image>> AllImages() const;
  int CheckForMementoAmount() const { return int(std::ranges::count_if(AllImages(), IsShown)); }
  static bool IsShown(const Ref<Image>& image) { return image->object->IsActiveInHierarchy(); }
  static void SetOutline(const Image& image, bool isOn);
  void Highlight(Image& image, bool isSelected) const;
  void ChangeAllColors(Color color, bool animate);
  void ClampCounters();
  Ref<Image> Step(int& counter, int& otherCounter, int direction);
  void MoveSelection(Vector2 direction);
};

RECORD(Mementos::Row) { FIELD(columns); }

COMPONENT(Mementos, SteeredBagTab) {
  FIELD(rows);
  FIELD(mementoDescription);
  FIELD(mementoText);
  FIELD(mementoTitle);
  FIELD(mementoOverviewTitle);
  FIELD(mementoImageBig);
  OPERATION(ShowDescription);
  OPERATION(HideDescription);
  OPERATION(UnlockMemento);
  STATE(showingDescription);
  STATE(GetAllMementoIds);
}

std::vector<Ref<Image>> Mementos::AllImages() const {
  std::vector<Ref<Image>> images;
  for (const Row& row : rows) images.insert(images.end(), row.columns.begin(), row.columns.end());
  return images;
}

std::vector<std::string> Mementos::GetAllMementoIds() const {
  std::vector<std::string> names;
  for (const Ref<Image>& image : AllImages()) {
    // Asks for the object's own flag, so found pictures are listed even while a parent is hidden;
    // IsShown, used for selecting, needs the parents active too.
    if (image->object->IsActiveSelf()) names.push_back(image->object->name);
  }
  return names;
}

// --- Looks

void Mementos::SetOutline(const Image& image, bool isOn) {
  // The outline is optional; a picture without one is marked by its colour alone.
  if (const Ref<SceneObject> outline = image.GetComponent<Memento>()->outline) outline->SetActive(isOn);
}

void Mementos::Highlight(Image& image, bool isSelected) const {
  SetOutline(image, isSelected);
  image.color = isSelected ? Color::White() : shadowColor;
}

void Mementos::ChangeAllColors(Color color, bool animate) {
  for (const Ref<Image>& image : AllImages()) ChangeColor(image, color, animate);
}

void Mementos::ShowDescription() {
  // The sheet has nothing to describe until Activate or UnlockMemento has selected a picture.
  if (!selectedMemento) return;
  const Memento& memento = *selectedMemento->GetComponent<Memento>();
  showingDescription = true;
  mementoTitle->text = memento.title;
  mementoText->text = memento.description;
  mementoImageBig->sprite = memento.imageBig;
  mementoDescription->object->SetActive(true);
}

void Mementos::HideDescription() {
  showingDescription = false;
  mementoDescription->object->SetActive(false);
}

// --- Selection

void Mementos::Activate() {
  const int amount = CheckForMementoAmount();
  if (amount == 0) return;
  // A single picture can be looked at, but there is nowhere to step to, so the stick stays off.
  activated = amount > 1;
  for (size_t row = 0; row < rows.size(); ++row) {
    const auto first = std::ranges::find_if(rows[row].columns, IsShown);
    // There is no break after a hit, so a later row replaces an earlier one: if rows 0 and 2 have
    // shown pictures, the counters end at row 2 and its first shown column.
    if (first == rows[row].columns.end()) continue;
    rowCounter = int(row);
    columnCounter = int(first - rows[row].columns.begin());
  }
  // The amount above is not zero, so the loop has found a picture and both indices are valid. An
  // earlier selection is kept.
  if (!selectedMemento) selectedMemento = rows[size_t(rowCounter)].columns[size_t(columnCounter)];
  Highlight(*selectedMemento, true);
  mementoOverviewTitle->text = selectedMemento->GetComponent<Memento>()->title;
  mementoOverviewTitle->object->SetActive(true);
}

void Mementos::Deactivate() {
  activated = false;
  // The selection itself is kept, so the next Activate comes back to the same picture.
  if (selectedMemento) SetOutline(*selectedMemento, false);
  if (showingDescription) HideDescription();
  mementoOverviewTitle->object->SetActive(false);
}

void Mementos::UnlockMemento(const std::string& mementoId) {
  for (const Ref<Image>& image : AllImages()) {
    const bool isNew = image->object->name == mementoId;
    if (isNew) {
      image->object->SetActive(true);
      selectedMemento = image;
    }
    // Pictures not yet found are skipped; the others lose their highlight, so the new one stands
    // out alone.
    if (image->object->IsActiveSelf()) Highlight(*image, isNew);
  }
  // Counted after the object was switched on, so that the second find already allows stepping.
  activated = CheckForMementoAmount() > 1;
}

void Mementos::ClampCounters() {
  // Needs at least one row, which Step checks beforehand. The row comes first because the column's
  // limit depends on it: going from column 4 to a row of two gives column 1.
  rowCounter = std::clamp(rowCounter, 0, int(rows.size()) - 1);
  // An empty row makes the upper limit -1, which std::clamp must not be given with a lower limit
  // of 0; this form yields 0.
  columnCounter = std::max(0, std::min(columnCounter, int(rows[size_t(rowCounter)].columns.size()) - 1));
}

// Walks along the first counter to the edge of the grid, then along the other. In a row of three
// where only column 2 is shown, a step right from column 0 passes column 1 and answers column 2.
// The counters keep their new place even when nothing is found.
Ref<Image> Mementos::Step(int& counter, int& otherCounter, int direction) {
  if (rows.empty()) return nullptr;
  for (int* axis : {&counter, &otherCounter}) {
    while (true) {
      const int before = *axis;
      *axis += direction;
      ClampCounters();
      // The clamp has put the counter back where it was, so this is the edge; without this exit
      // the loop would not end.
      if (*axis == before) break;
      const std::vector<Ref<Image>>& columns = rows[size_t(rowCounter)].columns;
      if (!columns.empty() && IsShown(columns[size_t(columnCounter)])) return columns[size_t(columnCounter)];
    }
  }
  return nullptr;
}

void Mementos::OnFrame() {
  if (!tabOpen) return;
  const InputManager& input = *InputManager::Instance;
  constexpr auto gameplay = InputManager::InputType::Gameplay;
  if (showingDescription) {
    if (input.GetButtonDown(InputNames::jump, gameplay)) HideDescription();
    // While the sheet is open the stick must not move the selection behind it.
    return;
  }
  if (input.GetButtonDown(InputNames::interact, gameplay)) ShowDescription();
  const Vector2 stick{input.GetAxis(InputNames::horizontal, gameplay),
                      input.GetAxis(InputNames::vertical, gameplay)};
  // WantsStep is asked first because it also ends the wait when the stick is released, which has
  // to happen even without a selection.
  if (WantsStep(stick) && selectedMemento) MoveSelection(stick.Normalized());
}

void Mementos::MoveSelection(Vector2 direction) {
  Ref<Image> best;
  float bestScore = 0;
  for (const Ref<Image>& image : AllImages()) {
    const Vector2 way = image->transform->Position() - selectedMemento->transform->Position();
    // The score is the cosine of the angle between the stick and the way to the picture. For a
    // push to the right, a picture straight to the right scores 1 and one at 45 degrees about
    // 0.71, however near it is. Hidden pictures score 0 and so cannot win.
    const float score = IsShown(image) ? Dot(direction, way.Normalized()) : 0;
    // Starting from 0, this rules out pictures at a right angle or behind; on a tie the earlier
    // picture stays.
    if (score <= bestScore) continue;
    best = image;
    bestScore = score;
  }
  // Without a target no wait begins, so another direction can be tried on the next frame.
  if (!best) return;
  Highlight(*selectedMemento, false);
  selectedMemento = best;
  Highlight(*best, true);
  mementoOverviewTitle->text = best->GetComponent<Memento>()->title;
  WaitBeforeNextStep();
}

}  // namespace VesperinYsra
