// Pictures from the net.
#pragma once

#include "engine/net/http.h"
#include "engine/render/texture.h"

namespace torvex::game {

// The callback gets none, and the reason, when the address holds no picture.
Http::Ticket DownloadPicture(
    const std::string& address,
    std::function<void(const Shared<Texture>& picture, const std::string& error)> callback);

}  // namespace torvex::game
