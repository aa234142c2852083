/*
 * Checks the tables through which components are reached by name: fields are read and written,
 * operations called, and instances copied. The macros below the test types fill these tables, and
 * the tests then go through type lookup, object calls or copying instead of touching the members
 * directly. Afterwards they compare the real members with what went in by name.
 */
#include "tests/support/World.h"

using namespace engine;

namespace {

// The gaps in the values make sure that names are matched to values and not to positions in the
// list.
enum class Mood { Calm, Alert = 3, Wild = 1024 };
struct Meal {
  std::string dish = "soup";
  int guests = 2;
};
RECORD(Meal) {
  FIELD(dish);
  FIELD(guests);
}

class Cook : public Component {
 public:
  float speed = 1;
  Mood mood = Mood::Calm;
  std::vector<Meal> meals;
  std::map<std::string, int> stock;
  Ref<Cook> helper;
  int rung = 0;
  bool IsBusy() const { return !meals.empty(); }
  void Ring() { ++rung; }
  void RingTimes(int times) { rung += times; }
  void SetMood(Mood newMood) { mood = newMood; }
  Routine RingLater() {
    co_await NextFrame();
    ++rung;
  }
};
COMPONENT(Cook, Component) {
  FIELD(speed);
  FIELD(mood);
  FIELD(meals);
  FIELD(stock);
  FIELD(helper);
  OPERATION(Ring);
  OPERATION(RingTimes);
  OPERATION(SetMood);
  OPERATION(RingLater);
  // States can be read by name, whether they are a method or a member, but a copy does not take
  // them over.
  STATE(IsBusy);
  STATE(rung);
}
// Adds nothing of its own, so a name found on it must come from the table of its base.
class Chef : public Cook {};
COMPONENT(Chef, Cook) {}

class TypeTableTest : public World {};

TEST_F(TypeTableTest, FieldsAreReadAndWrittenByName) {
  auto& chef = Make<Chef>();
  const TypeInfo& type = *Types::Find("Chef");
  auto set = [&](const char* name, const Value& value) {
    // The result of the lookup is used at once, so the name must belong to a FIELD.
    const Field* field = type.FindField(name);
    return field->type->Set(field->In(&chef), value);
  };
  EXPECT_TRUE(set("speed", 2.5));
  EXPECT_TRUE(set("mood", "Wild"));
  EXPECT_FALSE(set("mood", "Sleepy"));
  EXPECT_FALSE(set("speed", "fast"));
  EXPECT_TRUE(set("helper", Ref<Referable>(chef.object))) << "an object answers with its component";
  EXPECT_FALSE(set("helper", Ref<Referable>(SceneObject::Create("Stone"))));
  EXPECT_EQ(chef.speed, 2.5f);
  EXPECT_EQ(chef.mood, Mood::Wild);
  EXPECT_EQ(chef.helper, Ref<Cook>(chef));
  Value value;
  EXPECT_TRUE(type.Read(&chef, "mood", value));
  EXPECT_EQ(value.text, "Wild");
  EXPECT_TRUE(type.Read(&chef, "IsBusy", value));
  EXPECT_EQ(value.number, 0);
  EXPECT_FALSE(type.Read(&chef, "colour", value));
}

TEST_F(TypeTableTest, OperationsReachEveryComponentThatHasThem) {
  auto& chef = Make<Chef>();
  auto& second = chef.object->AddComponent<Cook>();
  chef.object->Call("Ring");
  chef.object->Call("RingTimes", 3);
  chef.object->Call("SetMood", "Alert");
  chef.object->Call("RingLater");
  EXPECT_FALSE(chef.object->Call("Dance"));
  // Ring adds 1 and RingTimes 3 at once; RingLater adds its 1 only after the next frame, which
  // makes 5.
  EXPECT_EQ(chef.rung, 4);
  EXPECT_EQ(second.mood, Mood::Alert);
  Frames();
  EXPECT_EQ(second.rung, 5);
}

TEST_F(TypeTableTest, CopiesCarryListsMapsAndRecords) {
  auto& cook = Make<Cook>();
  // The empty second entry keeps the defaults of the record.
  cook.meals = {{"bread", 4}, {}};
  cook.stock["flour"] = 3;
  cook.rung = 9;
  auto& copy = CopyOf(cook);
  EXPECT_EQ(copy.meals.at(0).dish, "bread");
  EXPECT_EQ(copy.stock.at("flour"), 3);
  EXPECT_EQ(copy.rung, 0) << "running values stay behind";
}

}  // namespace
