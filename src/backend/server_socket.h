// Turns a connection of the server into a WebSocket.
#pragma once

#include <utility>  // Asio of Boost 1.74 forgets it

#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http/message.hpp>
#include <boost/beast/http/string_body.hpp>

#include "backend/server.h"

namespace torvex::backend {

using Add = std::function<bool(Waiting)>;  // to what waits for the game's rules; false when too much does
using Handshake = boost::beast::http::request<boost::beast::http::string_body>;

std::shared_ptr<WebSocket> OpenWebSocket(boost::beast::tcp_stream stream, const Handshake& handshake,
                                         HttpRequest request, Add add);

}  // namespace torvex::backend
