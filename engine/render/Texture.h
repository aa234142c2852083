#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Rect.h"
#include "engine/object/TypeTable.h"

namespace engine {

class Coverage;
class Material;

/// A colour as textures and vertices hold it, 0 to 255.
struct Color32 {
  uint8_t r = 255, g = 255, b = 255, a = 255;

  constexpr Color32() = default;
  constexpr Color32(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
  Color32(Color color);
  operator Color() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
  bool operator==(const Color32&) const = default;
};

/// A picture that can be read and written texel by texel, lowest row first, also in runs that draw nothing.
/// What was written is on the graphics card when something is drawn with it.
class Texture : public Asset {
 public:
  enum class Filter : uint8_t { Point, Smooth };
  enum class Wrap : uint8_t { Clamp, Repeat };

  std::string name;
  Filter filter = Filter::Smooth;
  Wrap wrap = Wrap::Clamp;  ///< files below content/textures/tiling repeat

  /// An asset: its picture is the file that its path names, read when it is first needed.
  Texture() = default;
  Texture(int width, int height, Color32 fill = {0, 0, 0, 0});
  ~Texture() override;

  int Width() const { return width ? width : (Need(), width); }
  int Height() const { return height ? height : (Need(), height); }
  Vector2 Size() const { return {float(Width()), float(Height())}; }

  /// Places outside answer and change the nearest texel.
  Color GetTexel(int x, int y) const;
  void SetTexel(int x, int y, Color color);
  virtual std::span<const Color32> Texels() const;
  /// For writing; counts as changed. The answer holds until the texture is resized.
  std::span<Color32> WriteTexels();
  /// Empties it.
  virtual void Resize(int width, int height);

  /// As a .png file, top row first as pictures are seen. False when it cannot be written.
  bool Save(const std::string& path) const;
  /// From a .png, .jpg or .qoi file below the content folder or from anywhere; null when there is none.
  static std::unique_ptr<Texture> Read(const std::string& path);

  /// Colours are multiplied with their opacity already, as drawn pictures and atlases are.
  bool isPremultiplied = false;
  /// Smaller copies for when it is drawn small.
  bool hasMipMaps = false;

  /// Its name on the graphics card, up to date. 0 in runs that draw nothing.
  virtual unsigned OnCard() const;

  /// Where it is clear and opaque; known for files that were read and not written.
  const Coverage* GetCoverage() const { return isWritten ? nullptr : coverage.get(); }

  void ReadAhead() override;
  void Unload() override;
  /// Uploads the next rows of a texture that was read ahead; false when all are on the card.
  bool UploadNextRows();

 protected:
  bool HasFile() const { return !path.empty(); }
  void Need() const;
  void FinishUpload() const;

  mutable int width = 0, height = 0;
  mutable std::vector<Color32> texels;  ///< empty where the card or the file has them
  mutable std::shared_ptr<const Coverage> coverage;
  mutable std::mutex reading;     ///< the file may be read ahead
  mutable bool isChanged = true;  ///< since it was uploaded
  bool isWritten = false;         ///< it differs from its file
  mutable unsigned card = 0;
  mutable int cardContext = 0;  ///< the connection that `card` belongs to
  int rowsOnCard = 0;           ///< uploaded so far, where it takes several frames
};

/// A texture that is drawn into: by cameras, by copies from other textures through a material.
class RenderTexture : public Texture {
 public:
  enum class Format : uint8_t { Color, Half };  ///< half floats hold more than white

  RenderTexture(int width, int height, Format format = Format::Color);
  ~RenderTexture() override;

  Format GetFormat() const { return format; }
  void Clear(Color color = Color::Clear());
  void Clear(Color color, const Rect& part);
  /// Fills it with another texture, through a pass of a material that reads it as _MainTex.
  void CopyFrom(const Texture& source, const Material* material = nullptr, int pass = 0);
  /// Draws a texture over a part, in texels from the lower left corner.
  void Draw(const Texture& source, Rect part, const Material* material = nullptr, int pass = 0);

  /// Fetched from the graphics card; slow. Clear in runs that draw nothing.
  std::span<const Color32> Texels() const override;
  void Resize(int width, int height) override;
  unsigned OnCard() const override;

  // For the drawing itself.
  void Use(const Rect& area) const;
  void NeedDepthBuffer() const;
  void CopyToWindow(const Rect& area) const;
  /// Exchanges its texels with those of another of the same size and format, without copying.
  void SwapContent(RenderTexture& other);

 private:
  void MakeOnCard() const;
  void Release() const;

  Format format;
  mutable unsigned target = 0, depth = 0;
};

/// A render texture taken for a short time, given back at the end of its block:
///     TemporaryTexture small(from.Width() / 4, from.Height() / 4);
///     small->CopyFrom(from, &blur);
class TemporaryTexture {
 public:
  TemporaryTexture(int width, int height, RenderTexture::Format format = RenderTexture::Format::Color);
  TemporaryTexture(TemporaryTexture&&) = default;
  TemporaryTexture& operator=(TemporaryTexture&& other);
  ~TemporaryTexture();

  RenderTexture* operator->() const { return texture.get(); }
  RenderTexture& operator*() const { return *texture; }
  operator RenderTexture&() const { return *texture; }

 private:
  std::unique_ptr<RenderTexture> texture;
};

}  // namespace engine
