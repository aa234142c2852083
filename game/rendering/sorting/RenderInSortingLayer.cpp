/*
 * Turns the chosen layer into its name and gives it, with one order, to the renderers found below
 * the object at creation.
 */
#include "game/rendering/sorting/RenderInSortingLayer.h"

#include "engine/object/TypeTable.h"
#include "engine/render/Renderer.h"

namespace VesperinYsra {

COMPONENT(RenderInSortingLayer, Component) {
  FIELD(sortingLayer);
  FIELD(sortingOrder);
}

// The enum's entries must be spelt like the sorting layers, for this name is what a renderer gets.
std::string RenderInSortingLayer::NameOf(SortingLayer layer) {
  return ValueTypeOf<SortingLayer>().NameOf(int64_t(layer));
}

void RenderInSortingLayer::OnCreated() {
  const std::string name = NameOf(sortingLayer);
  for (const Ref<Renderer>& renderer : object->GetComponentsInChildren<Renderer>(true)) {
    renderer->sortingLayer = name;
    renderer->sortingOrder = sortingOrder;
  }
}

}  // namespace VesperinYsra
