/*
 * Checks how stored key values decide the weight of a category and the choice of a selection
 * action. Both tests first put provisional values into SaveManager. The second also writes a small
 * script for each criterion, starts its Select action and reads from Current() which branch was
 * taken.
 */
#include "game/scripting/keys/KeySelection.h"
#include "tests/support/TalkWorld.h"

using namespace VesperinYsra;

namespace {

using KeySelectionTest = TalkWorld;

TEST_F(KeySelectionTest, ACategoryWeighsTheKeysThatHaveTheirValue) {
  GameFlow::KeyVariable set, negative, missing;
  set.variableName = "set";
  negative.variableName = "negative";
  missing.variableName = "missing";
  SaveManager::Instance->SetKeyValue("set", 2, provisional);
  SaveManager::Instance->SetKeyValue("negative", -1, provisional);
  GameFlow::GlobalVariableCategory category;
  // A value of 2 fulfils a wish for true and a missing key fulfils a wish for false, while -1 does
  // not count as true. So the weights 1 and 8 are added, 2 and 4 are left out, and the sum is 9.
  category.variables = {{set, true, 1}, {set, false, 2}, {negative, true, 4}, {missing, false, 8}};
  EXPECT_EQ(category.CalculateTotalValue(), 9);
}

TEST_F(KeySelectionTest, OfEqualKeysTheFirstIsSelected) {
  File("three.records", "a: KeyVariable\nb: KeyVariable\nc: KeyVariable\n");
  for (const auto& [key, value] : {std::pair{"a", 3}, {"b", 7}, {"c", 7}})
    SaveManager::Instance->SetKeyValue(key, value, provisional);
  // b and c tie at 7, so Maximum has to keep b, which stands first in keyValues; Minimum finds a
  // with 3.
  for (const auto& [criteria, chosen] : {std::pair{"Maximum", "b"}, {"Minimum", "a"}}) {
    std::string text = std::string("Select:\n  EventAction_SelectKeyValue selectionCriteria=") + criteria +
                       "\n    keyValues =\n";
    for (const std::string key : {"a", "b", "c"})
      text +=
          "      - keyValue=(globalKey=three/" + key + ") resolution=(gameActionsOnComplete=/" + key + ")\n";
    Add(text + "a: talks/Example_Pass\nb: talks/Example_Pass\nc: talks/Example_Pass\n");
    The<EventAction>("Select").Activate();
    EXPECT_EQ(Current(), chosen);
    Unload();
  }
}

}  // namespace
