/*
 * Reads which parts of a sheet make up a person and keeps one result for each name. Named loads
 * the file, logs its faults and shares the figure; Read goes through the lines, where side, front
 * or back chooses the list for the parts that follow. A `like` line leads from Read back into
 * Named.
 */
#include "engine/animation/FigureParts.h"

#include <algorithm>
#include <map>
#include <sstream>

#include "engine/platform/Log.h"
#include "engine/platform/Platform.h"

namespace engine {

std::shared_ptr<const FigureParts> FigureParts::Named(const std::string& name) {
  static std::map<std::string, std::shared_ptr<const FigureParts>> figures;
  // A `like` line may add other figures to the map while this reference is in use; std::map keeps
  // it valid.
  std::shared_ptr<const FigureParts>& known = figures[name];
  if (known) return known;
  std::vector<std::string> faults;
  auto figure = std::make_shared<FigureParts>();
  try {
    const std::string file = "art/" + name + ".figure";
    *figure = Read(ReadWholeFile(Folders::Content() / file), file, faults);
  } catch (const std::exception& error) {
    faults.push_back(error.what());
  }
  for (const std::string& fault : faults) Log::Error(fault);
  // A figure that failed is kept too, so callers get no null and its faults are logged once.
  return known = figure;
}

FigureParts FigureParts::Read(std::string_view text, const std::string& file, std::vector<std::string>& faults) {
  FigureParts figure;
  std::vector<Part>* view = nullptr;
  std::istringstream lines{std::string(text)};
  std::string line;
  for (int number = 1; std::getline(lines, line); ++number) {
    line.resize(std::min(line.size(), line.find('#')));
    std::istringstream words(line);
    std::string word;
    if (!(words >> word)) continue;
    const auto fault = [&](const std::string& what) {
      faults.push_back(file + ":" + std::to_string(number) + ": " + what);
    };
    if (word == "like" && words >> word) {
      const std::string sheet = figure.sheet;
      // Takes over the parts and the rig, then puts its own sheet back. `view` points into
      // `figure` itself, so it still fits after the copy.
      figure = *Named(word);
      figure.sheet = sheet;
    } else if (word == "sheet") {
      words >> figure.sheet;
    } else if (word == "coat" && words >> std::ws && std::isdigit(words.peek())) {
      // Without a digit behind it, `coat` is read as the name of a bone below.
      words >> figure.rig.coatLength;
    } else if (word == "side" || word == "front" || word == "back") {
      view = &figure.parts[word == "side" ? 0 : word == "front" ? 1 : 2];
    } else {
      std::string name = word;
      while (words >> word && word != "at") name += " " + word;
      Part part;
      float left, top, width, height;
      part.bone = BoneNamed(name);
      if (part.bone == Bone::Count) fault("no bone is called " + name);
      else if (!view) fault("a part before side, front or back");
      else if (!(words >> part.joint.x >> part.joint.y >> word >> left >> top >> width >> height) || word != "box") {
        fault("expected: BONE at x y box left top width height");
      } else {
        part.box = {{left, top}, {left + width, top + height}};
        const auto known = std::find_if(view->begin(), view->end(), [&](auto& one) { return one.bone == part.bone; });
        // A bone that is already in this view is replaced where it stands, which keeps the drawing
        // order.
        if (known == view->end()) view->push_back(part);
        else *known = part;
      }
    }
  }
  return figure;
}

}  // namespace engine
