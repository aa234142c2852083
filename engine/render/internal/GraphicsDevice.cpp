/*
 * Wraps OpenGL ES for the renderer and keeps the buffers, the value texture and the record of
 * textures that belong to the present context. Connect has to run first and makes these anew;
 * without a context the other functions that reach OpenGL do nothing or return an empty result.
 * Handles are only good in the context they were made in, so deleting asks for its number. To
 * draw, the streams and values are filled first, then target, program, textures, blending and clip
 * are set, and DrawTriangles uses whatever is bound by then.
 */
#include "engine/render/internal/GraphicsDevice.h"

#include <GLES3/gl3.h>

#include <atomic>
#include <cmath>
#include <map>

#include "engine/render/internal/DrawList.h"
#include "engine/time/FrameLoop.h"
#include "engine/time/Time.h"

namespace engine::gpu {
namespace {

// 0 means none. Connect counts up and does not reuse a number, so what was made in context 1 is
// recognised as gone in context 2.
std::atomic<int> context = 0;  ///< also asked for in the background
int lastContext = 0;
GLuint vertexArray, vertexBuffer, indexBuffer, valueTexture;
int valueRows = 0;
std::map<Handle, HeldTexture>& Held() {
  static auto& held = *new std::map<Handle, HeldTexture>;  // outlives the textures that are static
  return held;
}

struct Unwanted {
  Handle texture;
  size_t bytes;
};
std::vector<Unwanted> toDelete;
// Spreads deletion over frames: at most 6 textures, and no further one once 6 million bytes are
// reached. At 4 million bytes each, two go in one frame, as the sum is tested before each. Without
// a context the entries are only dropped.
const AtStage deleteSome(Stage::EndOfFrame, [] {
  constexpr int texturesPerFrame = 6;
  constexpr size_t bytesPerFrame = 6'000'000;
  size_t bytes = 0;
  for (int i = 0; i < texturesPerFrame && bytes < bytesPerFrame && !toDelete.empty(); ++i) {
    if (context) glDeleteTextures(1, &toDelete.back().texture);
    bytes += toDelete.back().bytes;
    toDelete.pop_back();
  }
});

void SetArea(const Rect& area, void (*call)(GLint, GLint, GLsizei, GLsizei)) {
  // Rounds the edges, not the size, so that neighbours meet without gap or overlap: 0 to 10.4 and
  // 10.4 to 20 become 0 to 10 and 10 to 20. A negative size, which OpenGL rejects, becomes 0.
  GLint x = GLint(std::lround(area.min.x)), y = GLint(std::lround(area.min.y));
  call(x, y, std::max(0, GLint(std::lround(area.max.x)) - x),
       std::max(0, GLint(std::lround(area.max.y)) - y));
}

GLuint Compile(GLenum kind, const std::string& source, std::string& error) {
  GLuint shader = glCreateShader(kind);
  const char* text = source.c_str();
  glShaderSource(shader, 1, &text, nullptr);
  glCompileShader(shader);
  GLint fine = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &fine);
  if (fine) return shader;
  char log[4096] = "";
  glGetShaderInfoLog(shader, sizeof log, nullptr, log);
  error = log;
  glDeleteShader(shader);
  return 0;
}

}  // namespace

int Context() { return context; }

static bool isSkipDrawing = false;
// Remembers the state before it, so that nested scopes each restore what they found.
SkipDrawing::SkipDrawing(bool skips) : before(isSkipDrawing) { isSkipDrawing = skips; }
SkipDrawing::~SkipDrawing() { isSkipDrawing = before; }
bool SkipDrawing::IsOn() { return isSkipDrawing; }

static bool leavesOutTriangles = false;
void LeaveOutTriangles() { leavesOutTriangles = true; }

void Connect() {
  context = ++lastContext;
  // Old handles are dropped without deleting them: their numbers may name other textures in the
  // new context.
  Held().clear();
  toDelete.clear();
  glDisable(GL_DITHER);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glGenVertexArrays(1, &vertexArray);
  glGenBuffers(1, &vertexBuffer);
  glGenBuffers(1, &indexBuffer);
  glGenTextures(1, &valueTexture);
  // Makes the next FillValues allocate, as the new texture has no storage yet.
  valueRows = 0;
  // Must be bound before the index buffer and the attributes, which OpenGL records in it.
  glBindVertexArray(vertexArray);
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
  auto at = [](size_t offset) { return reinterpret_cast<const void*>(offset); };
  for (GLuint attribute = 0; attribute < 4; ++attribute) glEnableVertexAttribArray(attribute);
  glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, sizeof(Vertex), at(offsetof(Vertex, place)));
  glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), at(offsetof(Vertex, uv)));
  glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), at(offsetof(Vertex, color)));
  // The integer call keeps the packed bits whole; the plain one would turn them into a float.
  glVertexAttribIPointer(3, 1, GL_UNSIGNED_INT, sizeof(Vertex), at(offsetof(Vertex, values)));
}

void Disconnect() { context = 0; }

std::string DriverName() { return context ? reinterpret_cast<const char*>(glGetString(GL_RENDERER)) : ""; }

void Finish() {
  if (context) glFinish();
}

Handle MakeTexture(const std::string& path) {
  if (!context) return 0;
  GLuint texture;
  glGenTextures(1, &texture);
  Held()[texture].path = path;
  return texture;
}

// Null texels only reserve storage, to be filled later. A texture not made by MakeTexture, such as
// the one for values, enters the held ones here, without a path.
void FillTexture(Handle texture, int width, int height, Format format, const void* texels, bool smooth,
                 bool repeat, bool mipMaps) {
  if (!context) return;
  glActiveTexture(GL_TEXTURE0 + fillingUnit);
  glBindTexture(GL_TEXTURE_2D, texture);
  switch (format) {
    case Format::Color:
      glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, texels);
      break;
    case Format::Half:
      glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA16F, width, height, 0, GL_RGBA, GL_HALF_FLOAT, texels);
      break;
    case Format::Float:
      glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, width, height, 0, GL_RGBA, GL_FLOAT, texels);
      break;
  }
  const size_t bytes = size_t(width) * size_t(height) *
                       (format == Format::Color  ? 4
                        : format == Format::Half ? 8
                                                 : 16);
  // The two smaller levels add a quarter and a sixteenth: 1024 by 1024 in Color takes 4194304 +
  // 1048576 + 262144 = 5505024 bytes.
  Held()[texture].bytes = mipMaps ? bytes + bytes / 4 + bytes / 16 : bytes;
  GLint near = smooth ? GL_LINEAR : GL_NEAREST;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, near);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipMaps ? GL_LINEAR_MIPMAP_LINEAR : near);
  // The margins between the pictures of an atlas keep them apart down to a quarter of their size.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, mipMaps ? 2 : 0);
  GLint wrap = repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
  if (mipMaps && texels) glGenerateMipmap(GL_TEXTURE_2D);
}

// Only for Format::Color, with storage already made by FillTexture. Smaller levels keep their old
// content until FinishTexture.
void FillRows(Handle texture, int width, int firstRow, int rows, const void* texels) {
  if (!context) return;
  glActiveTexture(GL_TEXTURE0 + fillingUnit);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexSubImage2D(GL_TEXTURE_2D, 0, 0, firstRow, width, rows, GL_RGBA, GL_UNSIGNED_BYTE, texels);
}

void FinishTexture(Handle texture, bool mipMaps) {
  if (!context || !mipMaps) return;
  glActiveTexture(GL_TEXTURE0 + fillingUnit);
  glBindTexture(GL_TEXTURE_2D, texture);
  glGenerateMipmap(GL_TEXTURE_2D);
}

void DeleteTexture(Handle texture, int madeIn) {
  // A handle from an earlier context is void, and the same number may now belong to another
  // texture.
  if (!texture || !context || madeIn != context) return;
  glDeleteTextures(1, &texture);
  Held().erase(texture);
}

void DeleteTextureSoon(Handle texture, int madeIn) {
  if (!texture || !context || madeIn != context) return;
  // The size has to be read before the entry is erased. From here on the texture no longer counts
  // as held, though it is deleted only at the end of a frame.
  toDelete.push_back({texture, Held()[texture].bytes});
  Held().erase(texture);
}

std::vector<HeldTexture> HeldTextures() {
  std::vector<HeldTexture> all;
  for (const auto& [handle, texture] : Held()) all.push_back(texture);
  return all;
}

size_t TextureBytes() {
  size_t sum = 0;
  for (const auto& [handle, texture] : Held()) sum += texture.bytes;
  return sum;
}

Handle MakeTarget(Handle texture) {
  if (!context) return 0;
  GLuint target;
  glGenFramebuffers(1, &target);
  glBindFramebuffer(GL_FRAMEBUFFER, target);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
  return target;
}

Handle AddDepth(Handle target, int width, int height) {
  if (!context) return 0;
  GLuint depth;
  glGenRenderbuffers(1, &depth);
  glBindRenderbuffer(GL_RENDERBUFFER, depth);
  glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, width, height);
  glBindFramebuffer(GL_FRAMEBUFFER, target);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth);
  // Clip and depth mask also limit clearing, so both are lifted to clear the whole buffer. The
  // target stays bound.
  glDisable(GL_SCISSOR_TEST);
  glDepthMask(GL_TRUE);
  glClear(GL_DEPTH_BUFFER_BIT);
  return depth;
}

void DeleteTarget(Handle target, Handle depth, int madeIn) {
  if (!context || madeIn != context) return;
  if (target) glDeleteFramebuffers(1, &target);
  if (depth) glDeleteRenderbuffers(1, &depth);
}

void UseTarget(Handle target, const Rect& area) {
  if (!context) return;
  glBindFramebuffer(GL_FRAMEBUFFER, target);
  SetArea(area, glViewport);
}

void Clear(Color color, bool depth, const Rect* area) {
  if (!context || isSkipDrawing) return;
  UseClip(area);
  glDepthMask(GL_TRUE);
  // Targets hold premultiplied color, as the default blending expects: half transparent red (1, 0,
  // 0, 0.5) is cleared to (0.5, 0, 0, 0.5).
  glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
  glClear(GL_COLOR_BUFFER_BIT | (depth ? GL_DEPTH_BUFFER_BIT : 0));
}

// Waits until the card has finished drawing into the target. The texels need room for width *
// height * 4 bytes and come with the lowest row first.
void Read(Handle target, int width, int height, void* texels) {
  if (!context) return;
  glBindFramebuffer(GL_FRAMEBUFFER, target);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, texels);
}

void CopyToWindow(Handle target, int width, int height, int areaX, int areaY, int areaWidth, int areaHeight) {
  if (!context) return;
  glBindFramebuffer(GL_READ_FRAMEBUFFER, target);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
  // A clip left over from drawing would cut the copy as well.
  glDisable(GL_SCISSOR_TEST);
  if (areaX > 0 || areaY > 0) {
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
  }
  bool alike = width == areaWidth && height == areaHeight;
  glBlitFramebuffer(0, 0, width, height, areaX, areaY, areaX + areaWidth, areaY + areaHeight,
                    GL_COLOR_BUFFER_BIT, alike ? GL_NEAREST : GL_LINEAR);
}

Handle MakeProgram(const std::string& vertex, const std::string& fragment, std::string& error) {
  if (!context) return 0;
  GLuint first = Compile(GL_VERTEX_SHADER, vertex, error);
  GLuint second = first ? Compile(GL_FRAGMENT_SHADER, fragment, error) : 0;
  if (!second) {
    if (first) glDeleteShader(first);
    return 0;
  }
  GLuint program = glCreateProgram();
  glAttachShader(program, first);
  glAttachShader(program, second);
  glLinkProgram(program);
  for (const GLuint shader : {first, second}) {
    glDetachShader(program, shader);  // or the driver keeps it as long as the program
    glDeleteShader(shader);
  }
  GLint fine = 0;
  glGetProgramiv(program, GL_LINK_STATUS, &fine);
  if (fine) return program;
  char log[4096] = "";
  glGetProgramInfoLog(program, sizeof log, nullptr, log);
  error = log;
  glDeleteProgram(program);
  return 0;
}

void ReleaseCompiler() {
  if (context) glReleaseShaderCompiler();
}

void UseProgram(Handle program) {
  if (context) glUseProgram(program);
}
int FindUniform(Handle program, const char* name) {
  // OpenGL also gives -1 for a uniform that the program does not use; the setters below ignore it.
  return context ? glGetUniformLocation(program, name) : -1;
}
void SetInt(int uniform, int value) {
  if (context && uniform >= 0) glUniform1i(uniform, value);
}
void SetVector(int uniform, Vector4 value) {
  if (context && uniform >= 0) glUniform4f(uniform, value.x, value.y, value.z, value.w);
}
void SetVectors(int uniform, const Vector4* values, int count) {
  // Reads 4 * count floats in a row, so Vector4 must stay four floats without padding.
  if (context && uniform >= 0 && count > 0) glUniform4fv(uniform, count, &values->x);
}
void SetMatrix(int uniform, const Matrix& value) {
  if (context && uniform >= 0) glUniformMatrix4fv(uniform, 1, GL_FALSE, value.m);
}

void UseTexture(int unit, Handle texture) {
  if (!context) return;
  // Searches instead of using [], which would add an entry for a handle that is not held.
  if (const auto held = Held().find(texture); held != Held().end())
    held->second.lastShown = Time::FrameCount();
  glActiveTexture(GL_TEXTURE0 + GLenum(unit));
  glBindTexture(GL_TEXTURE_2D, texture);
}

void UseBlend(Blend blend, bool depth) {
  if (!context) return;
  if (blend == Blend::None) {
    glDisable(GL_BLEND);
  } else {
    glEnable(GL_BLEND);
    switch (blend) {
      case Blend::Add:
        glBlendFunc(GL_ONE, GL_ONE);
        break;
      case Blend::Multiply:
        glBlendFunc(GL_DST_COLOR, GL_ZERO);
        break;
      default:
        // For premultiplied color: half transparent red (0.5, 0, 0, 0.5) over white gives (1, 0.5,
        // 0.5).
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        break;
    }
  }
  if (depth) {
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(GL_TRUE);
  } else {
    // This also stops the writing of depth, whatever the mask says.
    glDisable(GL_DEPTH_TEST);
  }
}

void UseClip(const Rect* clip) {
  if (!context) return;
  if (clip) {
    glEnable(GL_SCISSOR_TEST);
    SetArea(*clip, glScissor);
  } else {
    glDisable(GL_SCISSOR_TEST);
  }
}

void FillStream(const void* vertices, size_t vertexBytes, const void* indices, size_t indexBytes) {
  if (!context) return;
  glBindVertexArray(vertexArray);
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
  // Replaces the storage instead of writing into it, so the driver need not wait for draws that
  // still read the old one.
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertexBytes), vertices, GL_STREAM_DRAW);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indexBytes), indices, GL_STREAM_DRAW);
}

void FillValues(const void* values, int rows) {
  if (!context) return;
  if (rows > valueRows) {
    // Doubled, so that a slowly growing need does not allocate each time: 5 rows reserve 10, and 2
    // reserve 8. The old content is lost, but the rows in use are all written below.
    valueRows = std::max(8, rows * 2);
    FillTexture(valueTexture, valuesPerRow, valueRows, Format::Float, nullptr, false, false, false);
  }
  // Has to come after FillTexture, which switches to the filling unit: the upload goes to the
  // texture of the active unit.
  UseTexture(valuesUnit, valueTexture);
  glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, valuesPerRow, rows, GL_RGBA, GL_FLOAT, values);
}

// Reads the index buffer last filled by FillStream. OpenGL wants the offset in bytes, so a
// firstIndex of 6 begins at byte 24.
void DrawTriangles(size_t firstIndex, size_t count) {
  if (!context || isSkipDrawing || leavesOutTriangles) return;
  glDrawElements(GL_TRIANGLES, GLsizei(count), GL_UNSIGNED_INT,
                 reinterpret_cast<const void*>(firstIndex * sizeof(uint32_t)));
}

}  // namespace engine::gpu
