#pragma once

// What the store and the push service give out for a release. The build may define both; without them the
// game names nothing that exists.

#ifndef YSRA_STORE_ADDRESS
#define YSRA_STORE_ADDRESS "https://store.invalid/ysra"
#endif
#ifndef YSRA_PUSH_APPLICATION_ID
#define YSRA_PUSH_APPLICATION_ID "00000000-0000-0000-0000-000000000000"
#endif

namespace VesperinYsra::ReleaseSettings {

constexpr const char* storeAddress = YSRA_STORE_ADDRESS;
constexpr const char* pushApplicationId = YSRA_PUSH_APPLICATION_ID;

}  // namespace VesperinYsra::ReleaseSettings
