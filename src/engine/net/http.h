// Asynchronous HTTP requests. Responses arrive in a later frame, never inside Send.
#pragma once

#include "core/prelude.h"

namespace torvex {

struct HttpResponse;

struct HttpRequest {
    std::string url;                  // http or https; anything else fails at once
    std::optional<std::string> body;  // none asks with GET, else POST
    std::vector<std::pair<std::string, std::string>> headers;
    double timeout = 60;              // seconds of real time
    size_t largestAnswer = 64 << 20;  // bytes
    // Decodes the answer on the network's thread, before the main thread gets it. Throws nothing.
    std::function<void(const HttpResponse&)> decode;
};

struct HttpResponse {
    int status = 0;                              // 0: none arrived
    std::string statusLine;                      // "HTTP/1.1 200 OK"
    std::map<std::string, std::string> headers;  // names as the server wrote them
    std::string body;                            // unpacked
    std::string error;                           // of the connection; empty when all went well
    bool isUnreadable = false;                   // it came, but too large or badly packed: as it would again

    bool IsGood() const { return status >= 200 && status < 300; }
};

class Http {
public:
    using Ticket = uint64_t;
    static Ticket Send(HttpRequest request, std::function<void(const HttpResponse&)> answer);
    // The answer function won't be called any more.
    static void Cancel(Ticket ticket);
    // How much of the response has come, 0 to 1; 0 while its size is unknown.
    static float Progress(Ticket ticket);
};

}  // namespace torvex
