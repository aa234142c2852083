#pragma once

#include <cstdint>
#include <string>

#include "engine/math/Color.h"
#include "engine/math/Matrix.h"
#include "engine/math/Rect.h"

/// The graphics card. Card.cpp alone speaks OpenGL; in a run that draws nothing each of these does nothing.
namespace engine::card {

/// Of a texture, target or program on the card. 0 is none.
using Name = unsigned;

/// The number of the present connection, 0 where nothing can be drawn. Whoever keeps something on the card
/// remembers the connection that it was made in, and makes it anew in another.
int Context();
void Connect();
void Disconnect();

/// As long as one of these lives, clearing and drawing triangles are left out, unless an inner one says
/// otherwise.
class Sparing {
 public:
  explicit Sparing(bool spares);
  ~Sparing();
  static bool IsOn();

 private:
  const bool before;
};

enum class Format : uint8_t { Color, Half, Float };

Name MakeTexture();
/// Lowest row first. Texels may be null.
void FillTexture(Name texture, int width, int height, Format format, const void* texels, bool smooth,
                 bool repeat, bool mipMaps);
/// A few rows more of a texture that was filled with nothing, and what is left to do after the last.
void FillRows(Name texture, int width, int firstRow, int rows, const void* texels);
void FinishTexture(Name texture, bool mipMaps);
void DeleteTexture(Name texture, int context);

/// Something to draw into: one texture, or two.
Name MakeTarget(Name texture, Name second);
/// Depth for materials that ask for it.
Name AddDepth(Name target, int width, int height);
void DeleteTarget(Name target, Name depth, int context);
/// 0 is the window.
void UseTarget(Name target, const Rect& area);
void Clear(Color color, bool depth, const Rect* area = nullptr);
void Read(Name target, int width, int height, void* texels);
void CopyToWindow(Name target, int width, int height, int windowWidth, int windowHeight);

/// 0 with the card's complaint in `error` when it does not compile.
Name MakeProgram(const std::string& vertex, const std::string& fragment, std::string& error);
void UseProgram(Name program);
int FindUniform(Name program, const char* name);
void SetInt(int uniform, int value);
void SetVector(int uniform, Vector4 value);
void SetVectors(int uniform, const Vector4* values, int count);
void SetMatrix(int uniform, const Matrix& value);
void UseTexture(int unit, Name texture);

enum class Blend : uint8_t { Alpha, Add, Multiply, None };
void UseBlend(Blend blend, bool depth);
void UseClip(const Rect* clip);

/// Vertices as DrawList.h has them, whole numbers for indices, rows of 1024 values.
void FillStream(const void* vertices, size_t vertexBytes, const void* indices, size_t indexBytes);
void FillValues(const void* values, int rows);
void DrawTriangles(size_t firstIndex, size_t count);

constexpr int valuesPerRow = 1024;
constexpr int mainTextures =
    8;  ///< units 0 to 7 hold pictures, 8 the property values, the rest other textures
constexpr int valuesUnit = 8, firstOtherUnit = 9, mostOtherTextures = 6;
constexpr int fillingUnit = 15;  ///< textures pass through here on their way to the card

}  // namespace engine::card
