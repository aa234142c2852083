/*
 * Runs calls that are stored as data: an object, the name of an operation and a written argument.
 * When called, a WiredCall looks the name up in the types of its target's components, turns the
 * argument into the kind that the operation takes and calls it. The content rule looks for the
 * same names, so that a wrong one turns up in a report.
 */
#include "engine/ui/WiredCall.h"

#include <algorithm>
#include <charconv>

#include "engine/base/Log.h"
#include "engine/base/Strings.h"
#include "engine/object/Event.h"
#include "engine/scene/ContentCheck.h"

namespace engine {

RECORD(WiredCall) {
  FIELD(target);
  FIELD(operation);
  FIELD(argument);
  FIELD(reference);
}

static const ContentRule<WiredCall> canBeCalled([](const WiredCall& call, ContentReport& report) {
  // Without a target it may be given one by code; an empty one is what a mistake in its line has left.
  if (!call.target)
    return call.operation.empty() ? void() : report.NeedOperation(call.operation, "operation");
  const auto hasIt = [&](const auto& component) { return component->type->FindOperation(call.operation); };
  if (std::ranges::none_of(call.target->Components(), hasIt))
    report.Add("no component of /" + call.target->Path() + " has an operation " + Quote(call.operation),
               "operation");
});

/// The written argument as the operation wants it.
static Value ArgumentFor(const Operation& operation, const WiredCall& call) {
  using Kind = ValueType::Kind;
  if (!operation.argument) return {};
  switch (operation.argument->kind) {
    case Kind::Text:
    case Kind::Enum:
      return call.argument;
    case Kind::Bool:
      return call.argument == "true";
    case Kind::Reference:
      return call.reference ? Value(Ref<Referable>(call.reference.Get())) : Value();
    default: {
      // Stays 0 when the text does not begin with a number; "12px" gives 12, as reading stops at
      // the first character that does not belong.
      double number = 0;
      std::from_chars(call.argument.data(), call.argument.data() + call.argument.size(), number);
      return number;
    }
  }
}

void WiredCall::operator()() const {
  if (!target) return Log::Warning("A wired call of " + operation + " has no target.");
  bool isFound = false;
  // Goes by index and asks for the list anew each time, because an operation may add or remove
  // components. All components that have the operation get the call, not just the first.
  for (size_t i = 0; i < target->Components().size(); ++i) {
    Component& component = *target->Components()[i];
    const Operation* found = component.type->FindOperation(operation);
    if (!found) continue;
    isFound = true;
    try {
      found->call(component, found->method, ArgumentFor(*found, *this));
    } catch (...) {
      detail::ReportCallbackError(&component, found->name);
    }
    // The operation may have destroyed the target, whose components must not be read then.
    if (!target) return;
  }
  if (!isFound) Log::Warning("No component here has the operation " + operation + ".", target.Get());
}

void CallAll(const std::vector<WiredCall>& calls) {
  const std::vector<WiredCall> now = calls;  // a call may destroy the one who wired it
  for (const WiredCall& call : now) call();
}

}  // namespace engine
