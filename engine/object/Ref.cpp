/*
 * Gives each Referable a slot and a generation in the tables that references check, and takes the
 * slot back at its end. Raising the count of a slot turns all references to its old target into
 * none at once, without finding them.
 */
#include "engine/object/Ref.h"

#include <string>
#include <vector>

namespace engine {

namespace {

// Slots are taken and given back on the main thread only; 0 stands for none.
std::vector<uint32_t>& FreeSlots() {
  // Never deleted, so that objects destroyed at program exit can still give back their slots.
  static auto* slots = new std::vector<uint32_t>();
  return *slots;
}
uint32_t usedSlots = 1;

}  // namespace

Referable::Referable() {
  auto& free = FreeSlots();
  if (!free.empty()) {
    slot = free.back();
    free.pop_back();
  } else {
    if (usedSlots >= RefBase::mostTargets) throw std::length_error("too many objects are alive");
    slot = usedSlots++;
  }
  // A new slot goes from 0 to 1, the end of its object makes it 2 and the next object gets 3, so a
  // reference that holds 1 no longer matches.
  generation = ++RefBase::living[slot];
  RefBase::targets[slot] = this;
}

Referable::~Referable() {
  ForgetReferences();
  FreeSlots().push_back(slot);
}

void Referable::ForgetReferences() {
  // The check makes a second call do nothing, as when the destructor follows an earlier call.
  if (RefBase::living[slot] == generation) ++RefBase::living[slot];
}

void RefBase::ThrowMissing(const char* typeName) {
  std::string name = typeName;  // "… [T = Lever]"
  auto begin = name.find("T = ");
  if (begin != std::string::npos) name = name.substr(begin + 4, name.find_first_of(",]", begin) - begin - 4);
  throw MissingReference("a reference to " + name + " was used that holds none");
}

}  // namespace engine
