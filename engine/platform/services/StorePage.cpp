#include <SDL2/SDL_misc.h>
#include <SDL2/SDL_video.h>

#include <string_view>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/platform/services/OnlineServices.h"

namespace engine {

void StorePage::Open(const std::string& address) {
  Log::Info("The store page is " + address);
  if (condition.state != ServiceCondition::Working || Application::IsPlay() || !SDL_GetCurrentVideoDriver())
    return;
  // What opens the page decides by the beginning of the address what to run.
  if (!address.starts_with("https://") && !address.starts_with("market://")) {
    Log::Error("This is no address of a store page: " + address);
    return;
  }
  if (SDL_OpenURL(address.c_str()) != 0)
    Log::Error(std::string("The store page cannot be opened: ") + SDL_GetError());
}

}  // namespace engine
