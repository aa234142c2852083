/*
 * Turns stored numbers into a decision or a sum. One action compares several keys and triggers the
 * resolution of the winner. Another uses two totals as coordinates in a texture and translates the
 * colour found there into a judgement, which it saves and reports to analytics. The category adds
 * up the weights of the keys that hold the wanted truth value.
 */
#include "game/scripting/keys/KeySelection.h"

#include <algorithm>
#include <climits>
#include <cstdio>

#include "engine/base/Log.h"
#include "engine/render/Texture.h"
#include "game/core/GameManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/services/achievements/AnalyticsManager.h"

namespace VesperinYsra::GameFlow {

RECORD(EventAction_SelectKeyValue::KeyValue) {
  FIELD(variableScope);
  FIELD(globalKey);
  FIELD(localKey);
}
RECORD(EventAction_SelectKeyValue::KeyValueResolution) {
  FIELD(keyValue);
  FIELD(resolution);
}
COMPONENT(EventAction_SelectKeyValue, EventAction) {
  FIELD(selectionCriteria);
  FIELD(keyValues);
}
COMPONENT(EventAction_SetJudgement, EventAction) {
  FIELD(judgementGrid);
  FIELD(master);
  FIELD(caretaker);
  FIELD(rebel);
  FIELD(enforcer);
}
RECORD(GlobalVariableCategory::VariableWeight) {
  FIELD(variable);
  FIELD(boolValue);
  FIELD(weight);
}
RECORD(GlobalVariableCategory, Asset) { FIELD(variables); }

namespace {

using Result = GameManager::JudgementResult;
using Resolution = EventAction_SelectKeyValue::KeyValueResolution;

constexpr auto provisional = KeyValueData::KeyType::Provisional;
constexpr int largestTotal = 100;
constexpr int gridSize = 2 * largestTotal + 1;

// Squared distance over four channels, alpha included: one channel off by 0.001 gives 0.000001 and
// already counts as another colour.
bool AreEqual(Color a, Color b) {
  constexpr float tolerance = 1e-10f;
  const Color d = a - b;
  return d.r * d.r + d.g * d.g + d.b * d.b + d.a * d.a < tolerance;
}

// Shifts a total to a texel coordinate from 0 to 200: -100 becomes 0, 0 becomes 100, and 250 is
// cut to 100 and becomes 200.
int PlaceInGrid(std::string_view totalKey) {
  const int total = SaveManager::Instance->GetValue(totalKey, provisional);
  return std::clamp(total, -largestTotal, largestTotal) + largestTotal;
}

}  // namespace

// --- Selection

template <class IsBetter>
Resolution* EventAction_SelectKeyValue::Choose(int bound, IsBetter isBetter) {
  Resolution* best = nullptr;
  for (Resolution& entry : keyValues) {
    const KeyValue& key = entry.keyValue;
    const int value = ReadKey(key.variableScope, key.globalKey, key.localKey, *object);
    // The bound moves with the best value so far and the comparison is strict: for 3, 7, 7 and the
    // maximum, the second entry stays chosen. A value equal to the starting bound, such as INT_MIN
    // for the maximum, is passed over. A key that ReadKey cannot read takes part as 0.
    if (!isBetter(value, bound)) continue;
    best = &entry;
    bound = value;
  }
  return best;
}

Resolution* EventAction_SelectKeyValue::GetMaximumKeyValue() { return Choose(INT_MIN, std::greater()); }
Resolution* EventAction_SelectKeyValue::GetMinimumKeyValue() { return Choose(INT_MAX, std::less()); }

void EventAction_SelectKeyValue::ActivationTime() {
  const bool takesMinimum = selectionCriteria == SelectionCriteria::Minimum;
  if (Resolution* chosen = takesMinimum ? GetMinimumKeyValue() : GetMaximumKeyValue()) {
    chosen->resolution.TriggerActionsOnComplete();
  } else {
    Log::Error("none of its keyValues can be chosen", this);
  }
  // Reached after a failed choice too, so the action ends even with an empty list.
  ActionCompleted();
}

// --- Judgement

int EventAction_SetJudgement::GetJudgementResult(Color color) const {
  for (const auto& [own, result] : {std::pair{master, Result::Zorad},
                                    {caretaker, Result::Caretaker},
                                    {rebel, Result::Dez},
                                    {enforcer, Result::Ysra}}) {
    if (AreEqual(color, own)) return int(result);
  }
  char written[64];
  std::snprintf(written, sizeof written, "RGBA(%.3f, %.3f, %.3f, %.3f)", color.r, color.g, color.b, color.a);
  Log::Error(std::string("Found color ") + written +
                 " in Judgement Grid texture, but it doesn't match any type of judgement!",
             this);
  return 0;
}

void EventAction_SetJudgement::ActivationTime() {
  // The size has to match the range of PlaceInGrid. Totals of 30 and -250 then read the texel
  // (130, 0).
  if (!judgementGrid || judgementGrid->Width() != gridSize || judgementGrid->Height() != gridSize)
    return Log::Error("Judgement Grid texture should be 201x201 pixels!", this);
  const int result = GetJudgementResult(judgementGrid->GetTexel(PlaceInGrid(KeyValueData::k_ForceTotalKey),
                                                                PlaceInGrid(KeyValueData::k_EgoTotalKey)));
  SaveManager& saves = *SaveManager::Instance;
  saves.SetKeyValue(saves.Keys.judgementResult->variableName, result, provisional);
  ActionCompleted();
  // 0 is what GetJudgementResult gives when no colour matched, and it goes out as a plain 0 and
  // not through NameOf.
  AnalyticsManager::SendEvent(
      "Branding", "Result",
      result == 0 ? std::string("0") : std::string(ValueTypeOf<Result>().NameOf(result)));
}

int GlobalVariableCategory::CalculateTotalValue() const {
  int total = 0;
  for (const auto& [variable, boolValue, weight] : variables) {
    // A false key counts as well where false is wanted: weights of 5 for true and 2 for false add
    // up to 7 if the first key is true and the second false.
    if (SaveManager::Instance->GetBoolValue(variable->variableName, provisional) == boolValue)
      total += weight;
  }
  return total;
}

}  // namespace VesperinYsra::GameFlow
