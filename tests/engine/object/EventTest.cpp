/*
 * Pins down what Event does when subscribers repeat, change during a call, throw or die. Listeners
 * write down the number they hear, and the tests raise the event with 1, 2, 3, so the lists tell
 * which call reached whom.
 */
#include "tests/support/World.h"

using namespace engine;

namespace {

class Listener : public Component {
 public:
  std::vector<int> heard;
  void Hear(int value) { heard.push_back(value); }
  void Fail(int) { throw std::runtime_error("deaf"); }
};
COMPONENT(Listener, Component) {}

class EventTest : public World {};

TEST_F(EventTest, DuplicatesCountAndRemovingTakesTheLastOne) {
  auto &a = Make<Listener>(), &b = Make<Listener>();
  Event<int> rang;
  rang.Add(&a, &Listener::Hear);
  rang.Add(&b, &Listener::Hear);
  rang.Add(&a, &Listener::Hear);
  rang(1);
  // The subscribers are a, b, a. One Remove takes one of them, so a still hears the 2 once, and
  // after the second Remove it misses the 3.
  rang.Remove(&a, &Listener::Hear);
  rang(2);
  rang.Remove(&a, &Listener::Hear);
  rang.Remove(&a, &Listener::Hear);  // not there any more
  rang(3);
  EXPECT_EQ(a.heard, (std::vector<int>{1, 1, 2}));
  EXPECT_EQ(b.heard, (std::vector<int>{1, 2, 3}));
}

TEST_F(EventTest, ChangesDuringACallCountFromTheNextOne) {
  auto &a = Make<Listener>(), &b = Make<Listener>();
  Event<int> rang;
  uint64_t token = 0;
  // Captures token by reference, because Add returns the number after the lambda has been made. In
  // call 1 it removes b and itself and adds Hear, yet b still hears the 1. Call 2 then reaches a
  // alone.
  token = rang.Add(&a, [&](int) {
    rang.Remove(&b, &Listener::Hear);
    rang.Remove(token);
    rang.Add(&a, &Listener::Hear);
  });
  rang.Add(&b, &Listener::Hear);
  rang(1);
  EXPECT_EQ(b.heard, std::vector<int>{1}) << "it was subscribed when the call began";
  EXPECT_TRUE(a.heard.empty());
  rang(2);
  EXPECT_EQ(a.heard, std::vector<int>{2});
  EXPECT_EQ(b.heard, std::vector<int>{1});
}

TEST_F(EventTest, WhatOneThrowsKeepsNobodyFromHearing) {
  ExpectError("ended early: deaf");
  auto &a = Make<Listener>("Deaf"), &b = Make<Listener>();
  Event<int> rang;
  rang.Add(&a, &Listener::Fail);
  rang.Add(&b, &Listener::Hear);
  // The exception stops at the subscriber that threw: it goes to the log with the object's name,
  // and b is called next.
  rang(1);
  EXPECT_EQ(b.heard, std::vector<int>{1});
  ASSERT_EQ(log.size(), 1u);
  EXPECT_NE(log[0].find("Deaf"), log[0].npos);
}

TEST_F(EventTest, TheDeadAreNeverCalled) {
  Event<int> rang;
  auto& a = Make<Listener>();
  rang.Add(&a, &Listener::Hear);
  Destroy(a.object);
  EXPECT_TRUE(rang.HasSubscribers()) << "it works until the frame ends";
  Frames();
  EXPECT_FALSE(rang.HasSubscribers());
  // Nobody is left; raising the event is allowed and does nothing.
  rang(1);
}

TEST_F(EventTest, TheRaiserMayDieInTheCall) {
  auto& a = Make<Listener>();
  auto rang = std::make_unique<Event<int>>();
  // Deletes the event from inside its own call. The second subscriber still has to hear the 1, so
  // the rest of the call cannot rely on the event's memory.
  rang->Add(&a, [&](int) { rang.reset(); });
  rang->Add(&a, &Listener::Hear);
  (*rang)(1);
  EXPECT_EQ(a.heard, std::vector<int>{1});
}

}  // namespace
