#pragma once

#include <cstdint>
#include <string>

#include "engine/math/Color.h"
#include "engine/math/Matrix.h"
#include "engine/math/Rect.h"
#include "engine/render/DrawCost.h"

/// The graphics card. GraphicsDevice.cpp alone speaks OpenGL; in a run that draws nothing each of these does nothing.
namespace engine::gpu {

/// Of a texture, target or program on the card. 0 is none.
using Handle = unsigned;

/// The number of the present connection, 0 where nothing can be drawn. Whoever keeps something on the card
/// remembers the connection that it was made in, and makes it anew in another.
int Context();
void Connect();
void Disconnect();
std::string DriverName();
void Finish();

/// As long as one of these lives, clearing and drawing triangles are left out, unless an inner one says
/// otherwise.
class SkipDrawing {
 public:
  explicit SkipDrawing(bool skips);
  ~SkipDrawing();
  static bool IsOn();

 private:
  const bool before;
};

/// From now on nothing is drawn, and all else is done as always.
void LeaveOutTriangles();

enum class Format : uint8_t { Color, Half, Float };

/// The path of its file, if it has one, is kept for those who ask what takes the memory.
Handle MakeTexture(const std::string& path = "");
/// Lowest row first. Texels may be null.
void FillTexture(Handle texture, int width, int height, Format format, const void* texels, bool smooth,
                 bool repeat, bool mipMaps);
/// A few rows more of a texture that was filled with nothing, and what is left to do after the last.
void FillRows(Handle texture, int width, int firstRow, int rows, const void* texels);
void FinishTexture(Handle texture, bool mipMaps);
void DeleteTexture(Handle texture, int context);
/// For many at once: the driver gets a few in each frame.
void DeleteTextureSoon(Handle texture, int context);
/// Of all textures that were filled and not deleted, with their mip maps.
std::vector<HeldTexture> HeldTextures();
size_t TextureBytes();

/// Something to draw into.
Handle MakeTarget(Handle texture);
/// Depth for materials that ask for it.
Handle AddDepth(Handle target, int width, int height);
void DeleteTarget(Handle target, Handle depth, int context);
/// 0 is the window.
void UseTarget(Handle target, const Rect& area);
void Clear(Color color, bool depth, const Rect* area = nullptr);
void Read(Handle target, int width, int height, void* texels);
/// The window around the area becomes black.
void CopyToWindow(Handle target, int width, int height, int areaX, int areaY, int areaWidth, int areaHeight);

/// 0 with the card's complaint in `error` when it does not compile.
Handle MakeProgram(const std::string& vertex, const std::string& fragment, std::string& error);
/// The driver may free its compiler; it brings it back for the next program.
void ReleaseCompiler();
void UseProgram(Handle program);
int FindUniform(Handle program, const char* name);
void SetInt(int uniform, int value);
void SetVector(int uniform, Vector4 value);
void SetVectors(int uniform, const Vector4* values, int count);
void SetMatrix(int uniform, const Matrix& value);
void UseTexture(int unit, Handle texture);

enum class Blend : uint8_t { Alpha, Add, Multiply, None };
void UseBlend(Blend blend, bool depth);
void UseClip(const Rect* clip);

/// Vertices as DrawList.h has them, whole numbers for indices, rows of 1024 values.
void FillStream(const void* vertices, size_t vertexBytes, const void* indices, size_t indexBytes);
void FillValues(const void* values, int rows);
void DrawTriangles(size_t firstIndex, size_t count);

constexpr int valuesPerRow = 1024;
/// Units 0 to 7 hold pictures, 8 the property values, the rest other textures.
constexpr int mainTextures = 8;
constexpr int valuesUnit = 8, firstOtherUnit = 9, mostOtherTextures = 7;
constexpr int fillingUnit = 16;  ///< textures pass through here on their way to the card

}  // namespace engine::gpu
