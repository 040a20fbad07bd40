// Which addresses lie on this machine.
#pragma once

#include "core/prelude.h"

namespace torvex {

// What goes there never takes a proxy, or tokens would leave the machine.
inline bool IsOnThisMachine(std::string_view url) {
    const size_t scheme = url.find("://");
    std::string_view host = url.substr(scheme == url.npos ? 0 : scheme + 3);
    host = host.substr(0, host.find_first_of("/?#"));
    if (host.find('@') != host.npos) return false;
    if (host.starts_with("[::1]")) return true;
    host = host.substr(0, host.find(':'));
    return host == "localhost" ||
           (host.starts_with("127.") && host.find_first_not_of("0123456789.") == host.npos);
}

}  // namespace torvex
