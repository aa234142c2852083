/*
 * Reads drawn figures from `.figure` files: for each of the side, front and back views, a list of
 * parts with bone, joint and box. Named keeps each figure once read, and Read calls it in turn
 * when a file builds on another with "like". The content check runs the same reader, so whatever
 * fails there also fails in loading.
 */
#include "engine/animation/internal/FigureParts.h"

#include <algorithm>
#include <map>

#include "engine/base/Log.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/TextFile.h"

namespace engine {
namespace {

using When = FigureParts::When;

FigureParts::Part ReadPart(const TextLine& line) {
  WordReader words(line);
  // Bone names may have several words, up to "at" or "when".
  std::string name = words.Text();
  while (!words.AtEnd() && words.Peek() != "at" && words.Peek() != "when") name += " " + words.Text();
  FigureParts::Part part;
  part.bone = BoneNamed(name);
  if (part.bone == Bone::Count) line.Fail("no bone is called " + name);
  if (words.Take("when")) {
    part.when = words.Take("blinking")   ? When::Blinking
                : words.Take("gripping") ? When::Gripping
                                         : When::Plain;
    if (part.when == When::Plain && !words.Take("plain")) line.Fail("expected blinking, gripping or plain");
  }
  const auto number = [&] { return float(words.Number()); };
  words.Expect("at");
  part.joint.x = number(), part.joint.y = number();
  words.Expect("box");
  part.box.min.x = number(), part.box.min.y = number();
  // The file gives a corner and a size: box 1 2 3 4 reaches from (1, 2) to (4, 6).
  part.box.max.x = part.box.min.x + number(), part.box.max.y = part.box.min.y + number();
  words.EndAll();
  return part;
}

const ContentFileRule checkFigure(".figure", [](const std::string& path, ContentReport& report) {
  FigureParts::Read(*TextFile::Read(path));
  // 7 is the length of ".figure".
  if (Content::Find(path.substr(0, path.size() - 7) + ".svg").empty())
    report.AddAt(path, 0, "there is no drawing beside it");
});

}  // namespace

FigureParts FigureParts::Read(const TextFile& file) {
  FigureParts figure;
  for (const TextLine& line : file.lines) {
    WordReader words(line);
    if (words.Take("like")) {
      // Replaces all that was read so far, so lines above "like" are lost. Only the usual parts
      // are taken over, and they forget the special ones that stood in for them.
      figure = *Named(words.Text());
      for (std::vector<Part>& parts : figure.parts) {
        std::erase_if(parts, [](const Part& part) { return part.when != When::Usually; });
        for (Part& part : parts) part.unless = When::Usually;
      }
    } else if (words.Take("coat")) {
      figure.rig.coatLength = float(words.Number());
    } else if (words.Take("hat")) {
      figure.rig.hairIsHat = true;
    } else {
      const int view = words.Take("side") ? 0 : words.Take("front") ? 1 : words.Take("back") ? 2 : -1;
      if (view < 0) line.Fail("expected like, coat, hat, side, front or back");
      std::vector<Part>& parts = figure.parts[view];
      for (const TextLine& below : line.below) {
        const Part part = ReadPart(below);
        const auto known =
            std::find_if(parts.begin(), parts.end(), [&](auto& one) { return one.bone == part.bone; });
        if (part.when != When::Usually) {
          if (known == parts.end()) below.Fail("the usual part must stand above this one");
          // Done before the insertion, which may make the iterator invalid. A blinking part does
          // not suppress the usual one.
          if (part.when != When::Blinking) known->unless = part.when;
          parts.insert(known + 1, part);
        } else if (known == parts.end()) {
          // A new bone goes to the end, whereas a repeated one takes the old place, so the order
          // of a figure taken over with "like" holds.
          parts.push_back(part);
        } else {
          *known = part;
        }
      }
    }
    words.End();
  }
  return figure;
}

// Never gives null, which "like" relies on. A file that fails is logged, and its empty figure is
// kept under the name, so it is not read again.
std::shared_ptr<const FigureParts> FigureParts::Named(const std::string& name) {
  static std::map<std::string, std::shared_ptr<const FigureParts>> figures;
  if (const auto known = figures.find(name); known != figures.end()) return known->second;
  auto figure = std::make_shared<FigureParts>();
  try {
    *figure = Read(*TextFile::Read("art/" + name + ".figure"));
  } catch (const std::exception& error) {
    Log::Error(error.what());
  }
  return figures[name] = figure;
}

}  // namespace engine
