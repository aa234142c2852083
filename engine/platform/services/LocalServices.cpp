// What the phone's services are on this machine: files below the data folder.

#include <nlohmann/json.hpp>

#include <fstream>
#include <map>
#include <optional>

#include "engine/platform/JsonFile.h"
#include "engine/platform/Platform.h"
#include "engine/platform/services/CloudStore.h"
#include "engine/platform/services/GameServices.h"
#include "engine/platform/services/OnlineServices.h"
#include "engine/time/FrameLoop.h"

namespace engine {

using Json = nlohmann::json;
using Texts = std::map<std::string, std::string, std::less<>>;

static std::filesystem::path ServiceFile(const char* name) {
  std::filesystem::path folder = Folders::Data() / "services";
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  return folder / name;
}

static bool Works(const ServiceCondition& condition) { return condition.state == ServiceCondition::Working; }

// --- cloud store

Event<bool> CloudStore::Initialized;
Event<bool> CloudStore::Synchronized;
Event<CloudStore::Reason, const std::vector<std::string>&> CloudStore::ChangedOutside;
ServiceCondition CloudStore::condition;

static Texts cloudTexts;   // what the game reads and writes
static Texts serverTexts;  // what the server had when it was last asked

/// None when the server does not answer.
static std::optional<Texts> ReadServer() {
  const std::optional<Json> records =
      Works(CloudStore::condition) ? JsonFile::Read(ServiceFile("cloud.json")) : std::nullopt;
  if (!records) return {};
  Texts texts;
  for (const auto& [key, text] : records->items()) {
    if (text.is_string()) texts[key] = text;
  }
  return texts;
}

static const std::string* Find(const Texts& texts, const std::string& key) {
  auto found = texts.find(key);
  return found == texts.end() ? nullptr : &found->second;
}

static bool IsSame(const std::string* a, const std::string* b) { return a && b ? *a == *b : a == b; }

static void Put(Texts& texts, const std::string& key, const std::string* text) {
  if (text) {
    texts[key] = *text;
  } else {
    texts.erase(key);
  }
}

void CloudStore::Initialize() {
  if (condition.state == ServiceCondition::Absent) return;
  DeliverAfter(condition.seconds, [] {
    const std::optional<Texts> server = ReadServer();
    if (server) cloudTexts = serverTexts = *server;
    Initialized(server.has_value());
  });
}

void CloudStore::Synchronize() {
  if (condition.state == ServiceCondition::Absent) return;
  DeliverAfter(condition.seconds, [] {
    std::optional<Texts> answer = ReadServer();
    if (!answer) return Synchronized(false);
    Texts& server = *answer;
    std::vector<std::string> news;
    Texts all = cloudTexts;
    all.insert(serverTexts.begin(), serverTexts.end());
    all.insert(server.begin(), server.end());
    for (const auto& [key, text] : all) {
      const std::string* known = Find(serverTexts, key);
      // News of the server comes in, also over what was written here: nothing is replaced unseen.
      if (IsSame(Find(server, key), known)) {
        Put(server, key, Find(cloudTexts, key));
      } else if (!IsSame(Find(server, key), Find(cloudTexts, key))) {
        Put(cloudTexts, key, Find(server, key));
        news.push_back(key);
      }
    }
    bool isWritten = JsonFile::Write(ServiceFile("cloud.json"), Json(server));
    if (isWritten) serverTexts = server;
    if (!news.empty()) ChangedOutside(Reason::ChangedOnServer, news);
    Synchronized(isWritten);
  });
}

bool CloudStore::Has(std::string_view key) { return cloudTexts.contains(key); }
std::string CloudStore::Get(std::string_view key) {
  auto found = cloudTexts.find(key);
  return found == cloudTexts.end() ? "" : found->second;
}
void CloudStore::Set(std::string_view key, std::string_view text) { cloudTexts[std::string(key)] = text; }
void CloudStore::Remove(std::string_view key) { cloudTexts.erase(std::string(key)); }

// --- game services

ServiceCondition GameServices::condition;

static constexpr const char* noConnection = "There is no connection";

// Asked in every frame by whoever shows the player's name, so it is read once.
struct Account {
  std::filesystem::path file;
  Json json;
  bool isRead = false;  ///< what was not read is not written over
};
static Account account;

static Json& AccountRecords() {
  std::filesystem::path file = ServiceFile("games.json");
  if (account.file != file) {
    const std::optional<Json> json = JsonFile::Read(file);
    account = {file, json.value_or(Json::object()), json.has_value()};
  }
  return account.json;
}

static bool StoreAccount() { return account.isRead && JsonFile::Write(account.file, account.json); }

static void SetSignedIn(bool isSignedIn, Reply<bool, const std::string&> answer) {
  DeliverAfter(GameServices::condition.seconds, [=] {
    if (!Works(GameServices::condition)) return answer(false, noConnection);
    Json& json = AccountRecords();
    json["signedIn"] = isSignedIn;
    if (!json.contains("alias")) json["alias"] = "Player";
    bool isWritten = StoreAccount();
    answer(isWritten, isWritten ? "" : "The account cannot be changed");
  });
}

bool GameServices::IsAvailable() { return condition.state != ServiceCondition::Absent; }
/// A value of another kind counts as none.
template <class T>
static T ValueOr(const Json& records, const std::string& key, T otherwise) {
  try {
    return records.value(key, otherwise);
  } catch (const Json::exception&) {
    return otherwise;
  }
}

bool GameServices::IsSignedIn() { return IsAvailable() && ValueOr(AccountRecords(), "signedIn", false); }
std::string GameServices::Alias() {
  return IsSignedIn() ? ValueOr(AccountRecords(), "alias", std::string()) : "";
}
void GameServices::SignIn(Reply<bool, const std::string&> answer) { SetSignedIn(true, answer); }
void GameServices::SignOut(Reply<bool, const std::string&> answer) { SetSignedIn(false, answer); }

void GameServices::ReportProgress(const std::string& achievement, float percent,
                                  Reply<bool, const std::string&> answer) {
  DeliverAfter(condition.seconds, [=] {
    if (!Works(condition)) return answer(false, noConnection);
    if (!IsSignedIn()) return answer(false, "Nobody is signed in");
    Json& achievements = AccountRecords()["achievements"];
    if (!achievements.is_object()) achievements = Json::object();
    achievements[achievement] = percent;
    bool isWritten = StoreAccount();
    answer(isWritten, isWritten ? "" : "The achievement cannot be stored");
  });
}

float GameServices::ReportedProgress(const std::string& achievement) {
  return ValueOr(ValueOr(AccountRecords(), "achievements", Json::object()), achievement, 0.0f);
}

// --- messages

ServiceCondition Analytics::condition;
ServiceCondition SocialEvents::condition;
ServiceCondition PushNotifications::condition;
ServiceCondition StorePage::condition;

static void AddLine(const ServiceCondition& condition, const char* file, const std::string& name,
                    const MessageData& data = {}) {
  if (!Works(condition)) return;
  Json line = {{"name", name}};
  for (const auto& [key, value] : data) {
    if (value.kind == Value::Kind::Number) {
      line[key] = value.number;
    } else if (value.kind == Value::Kind::Text) {
      line[key] = value.text;
    } else {
      line[key] = value.ToText();
    }
  }
  std::ofstream(ServiceFile(file), std::ios::app) << JsonFile::Text(line) << '\n';
}

void Analytics::Send(const std::string& name, const MessageData& data) {
  AddLine(condition, "analytics.jsonl", name, data);
}

static bool isSocialInitialized;

void SocialEvents::Initialize(Reply<> done) {
  if (condition.state == ServiceCondition::Absent) return;
  DeliverAfter(condition.seconds, [=] {
    isSocialInitialized = Works(condition);
    done();
  });
}
bool SocialEvents::IsInitialized() { return isSocialInitialized; }
bool SocialEvents::IsSignedIn() { return false; }
void SocialEvents::ActivateApp() { AddLine(condition, "social.jsonl", "Activated"); }
void SocialEvents::Send(const std::string& name, const MessageData& data) {
  AddLine(condition, "social.jsonl", name, data);
}

static PushNotifications::Setup notifications;

void PushNotifications::Start(Setup setup) {
  notifications = std::move(setup);
  AddLine(condition, "notifications.jsonl", "Started");
}
void PushNotifications::Receive(const std::string& message) {
  AddLine(condition, "notifications.jsonl", message);
  if (!Works(condition)) return;
  DeliverAfter(condition.seconds, [message] { notifications.received(message); });
}

static AtStage reset(Stage::Reset, [] {
  CloudStore::Initialized.Clear();
  CloudStore::Synchronized.Clear();
  CloudStore::ChangedOutside.Clear();
  cloudTexts.clear();
  serverTexts.clear();
  account = {};
  isSocialInitialized = false;
  notifications = {};
  CloudStore::condition = GameServices::condition = Analytics::condition = SocialEvents::condition =
      PushNotifications::condition = StorePage::condition = {};
});

}  // namespace engine
