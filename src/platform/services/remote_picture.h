// Pictures from the net.
#pragma once

#include "engine/net/http.h"
#include "engine/render/texture.h"

namespace torvex::game {

// The callback gets none, and the reason, when the address holds no picture.
Http::Ticket DownloadPicture(
    const std::string& address,
    std::function<void(const Shared<Texture>& picture, const std::string& error)> callback);

// A picture that is downloaded when somebody first asks for it. All who ask meanwhile are answered by one download.
class RemotePicture {
public:
    using Callback = std::function<void(const Shared<Texture>& picture)>;
    using Token = uint64_t;

    RemotePicture() = default;
    RemotePicture(const RemotePicture&) = delete;
    ~RemotePicture() { Http::Cancel(m_download); }

    // At once when it is here. None after a failure, or without an address.
    Token Get(const std::string& address, const std::string& name, Callback callback);
    void RemoveCallback(Token token);
    // Who still waits is answered by the next download.
    void Unload();
    bool IsLoaded() const { return m_picture != nullptr; }

private:
    void OnDownloaded(const Shared<Texture>& picture);

    Shared<Texture> m_picture;
    Http::Ticket m_download = 0;
    std::vector<std::pair<Token, Callback>> m_waiting;
    Token m_lastToken = 0;
};

}  // namespace torvex::game
