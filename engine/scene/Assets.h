#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/TypeTable.h"

namespace engine {

/// What many share and name by its path below content/:
/// records of the type table, textures, sounds, animators.
///
/// A record lies in a file whose ending is its class, "keys/lamp.KeyVariable" for `key = keys/lamp`, or among
/// others in a file "keys.records", under "lamp: KeyVariable". It is loaded once and stays until the end.
struct Assets {
  /// None, with a line in the log, where there is no such thing.
  template <class T>
  static Ref<T> Find(std::string_view path) {
    Asset* found = FindOrLog(TypeOf<T>::info, path);
    return static_cast<T*>(found);
  }
  /// The same for a type known at run time. Null with the reason in `mistake`.
  static Asset* Find(const TypeInfo& type, std::string_view path, std::string& mistake);

  /// Like Find, but reads in the background. A record has its fields, and no file is waited for, once IsReady
  /// holds. It stays until Release.
  template <class T>
  static Ref<T> Load(std::string_view path) {
    return static_cast<T*>(LoadOrLog(TypeOf<T>::info, path));
  }
  static bool IsReady(const Asset& asset);
  /// What was loaded by name is not needed by that name any more. Scenes that use it keep it.
  static void Release(Asset& asset);

  /// Sets a record back to what its file says; or all of them.
  static void Restore(Asset& record);
  static void RestoreAll();

 private:
  static Asset* FindOrLog(const TypeInfo* type, std::string_view path);
  static Asset* LoadOrLog(const TypeInfo* type, std::string_view path);
};

/// Tells where the files of a class of assets lie, once, beside its code.
/// Their paths leave out folder and ending.
///     static AssetFiles<AnimatorMachine> machines("animators/", {".animator"});     // machine = Ysra
/// A class that finds its assets in its own way says how; a null answer means that there is none:
///     static AssetFiles<Sprite> sprites([](std::string_view path) -> Asset* { … });
struct AssetKind {
  TypeInfo* const* type;
  std::string folder;
  std::vector<std::string> endings;
  Asset* (*find)(std::string_view path) = nullptr;

 protected:
  void Register() const;
};
template <class T>
struct AssetFiles : AssetKind {
  AssetFiles(std::string_view folder, std::initializer_list<std::string> endings)
      : AssetKind{&TypeOf<T>::info, std::string(folder), endings} {
    Register();
  }
  explicit AssetFiles(Asset* (*find)(std::string_view path)) : AssetKind{&TypeOf<T>::info, "", {}, find} {
    Register();
  }
};

/// Notes the assets that are found while it lives: those of a scene, a template or a record.
class AssetUse {
 public:
  /// In the background, what they need is read on other threads; otherwise at once.
  AssetUse(std::vector<Asset*>& found, bool inBackground);
  ~AssetUse();

  /// All of them, and what they use themselves, can be used without waiting.
  /// Call it once a frame until it holds.
  static bool AreReady(const std::vector<Asset*>& assets);
  /// Releases everything that neither these nor anybody by name uses.
  static void ReleaseAllBut(const std::vector<const std::vector<Asset*>*>& used);

  /// Gets the mistakes in records, which are logged otherwise.
  static std::function<void(const class ContentError&)> tellMistake;

  std::vector<Asset*>& found;
  const bool inBackground;

 private:
  AssetUse* const outer;
};

}  // namespace engine
