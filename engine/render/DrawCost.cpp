/*
 * Answers what drawing costs and passes most requests on to the graphics device, the shaders and
 * the texture budget. Its own state is the counting switch and a sum of pixels, which BeginFrame
 * sets to zero and AddPixels raises.
 */
#include "engine/render/DrawCost.h"

#include <set>

#include "engine/object/TypeTable.h"
#include "engine/render/internal/GraphicsDevice.h"
#include "engine/render/internal/Shader.h"
#include "engine/render/internal/TextureBudget.h"
#include "engine/scene/Scene.h"

namespace engine {

static bool isCounting = false;
static double shadedPixels = 0;

void DrawCost::SetCounting(bool on) { isCounting = on; }
bool DrawCost::IsCounting() { return isCounting; }
double DrawCost::ShadedPixels() { return shadedPixels; }
size_t DrawCost::TextureBytes() { return gpu::TextureBytes(); }
std::vector<HeldTexture> DrawCost::Textures() { return gpu::HeldTextures(); }

std::vector<HeldTexture> DrawCost::TexturesOf(const Scene& scene) {
  std::set<const Asset*> seen;
  std::set<std::string> paths;
  // Walks from the scene's assets through all that they use. `seen` stops it from going round in
  // circles and from visiting shared assets twice.
  for (std::vector<Asset*> open = scene.AssetsInUse(); !open.empty();) {
    const Asset* asset = open.back();
    open.pop_back();
    if (!seen.insert(asset).second) continue;
    paths.insert(asset->path);
    open.insert(open.end(), asset->uses.begin(), asset->uses.end());
  }
  std::vector<HeldTexture> textures = Textures();
  // Textures without a path, such as render targets, cannot be matched to an asset and are left
  // out.
  std::erase_if(textures,
                [&](const HeldTexture& each) { return each.path.empty() || !paths.contains(each.path); });
  return textures;
}

void DrawCost::LeaveOutTriangles() { gpu::LeaveOutTriangles(); }
void DrawCost::LeaveOutUnseenTextures() { TextureBudget::LeaveOutUnseen(); }
void DrawCost::MakePrograms() {
  while (Shader::PrepareNext())
    ;
}
void DrawCost::WaitForCard() { gpu::Finish(); }
// Matches Mesa's software drivers, llvmpipe and softpipe.
bool DrawCost::IsDrawnByProcessor() { return gpu::DriverName().find("pipe") != std::string::npos; }
void DrawCost::BeginFrame() { shadedPixels = 0; }
// Adds without asking whether counting is on.
void DrawCost::AddPixels(double count) { shadedPixels += count; }

}  // namespace engine
