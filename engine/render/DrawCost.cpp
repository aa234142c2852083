#include "engine/render/DrawCost.h"

#include "engine/render/internal/GraphicsDevice.h"

namespace engine {

static bool isCounting = false;
static double shadedPixels = 0;

void DrawCost::SetCounting(bool on) { isCounting = on; }
bool DrawCost::IsCounting() { return isCounting; }
double DrawCost::ShadedPixels() { return shadedPixels; }
size_t DrawCost::TextureBytes() { return gpu::TextureBytes(); }
void DrawCost::WaitForCard() { gpu::Finish(); }
bool DrawCost::IsDrawnByProcessor() { return gpu::DriverName().find("pipe") != std::string::npos; }
void DrawCost::BeginFrame() { shadedPixels = 0; }
void DrawCost::AddPixels(double count) { shadedPixels += count; }

}  // namespace engine
