#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/object/TypeTable.h"
#include "engine/scene/TextFile.h"

namespace engine {

/// What the references in a file mean. The plain one knows shared records and files,
/// by their path below content/.
class References {
 public:
  virtual ~References() = default;
  /// Throws a ContentError for what does not exist. Null leaves the field without a target.
  virtual Referable* Find(std::string_view path, const ValueType& type, const TextLine& line);
  /// The path that Find would need; empty for what cannot be named.
  virtual std::string PathTo(Referable& target, const ValueType& type);
};

/// Fields by the names that the type table gives them, each as text:
///
///     delay = 0.5                        # a number; true, false; an enumeration's value, or A|B
///     text = Pull the lever, please      # quotes only for what begins or ends with a blank
///     offset = 1 2 0                     # vectors; angles in degrees; rectangles as two corners
///     color = night 0.5                  # a palette name or #rrggbb, and opacity
///     layers = Ground|Platform           # also all, none
///     lamps = [../Lamp1, ../Lamp2]       # lists
///     reward = (count=3 kind=Anima)      # records and maps
///     volume = 0:0 0.5:1 2:0             # curves; also linear 0:0 1:1, steps …, time:value:in:out
///     fog = 0:paper 1:night alpha 0:1 1:0
///     steps =                            # long lists, records and maps on lines of their own
///       - target=../Door delay=1
///         color = lamp
void ReadFields(const std::vector<TextLine>& lines, const TypeInfo& type, void* record,
                References& references);
/// One line "name = value".
void ReadField(const TextLine& line, const TypeInfo& type, void* record, References& references);
/// "a=1 b=2" up to the end of the line.
void ReadInlineFields(WordReader& words, const TypeInfo& type, void* record, References& references);
bool IsField(const TextLine& line);

/// The parts that lines of one's own can use.
Vector2 ReadVector2(WordReader& words);
Vector3 ReadVector3(WordReader& words, float z = 0);  ///< `z` where only two numbers stand
Quaternion ReadRotation(WordReader& words);
LayerMask ReadLayers(WordReader& words);
int ReadLayer(WordReader& words, std::string_view name);
/// "; did you mean …?", or nothing when no name is near.
std::string DidYouMean(std::string_view wrong, const std::vector<std::string>& names);

/// On one line, as it is read.
std::string WriteValue(const ValueType& type, const void* field, References& references);
/// Only what differs from a new record, a line each.
void WriteFields(TextWriter& writer, const TypeInfo& type, const void* record, const void* fresh,
                 References& references);

}  // namespace engine
