/*
 * Downloads PNG pictures as textures and lets many callers share one download. DownloadPicture
 * checks and unpacks the answer in its decode step, then gives its callback a texture or an error
 * text. RemotePicture queues callers in m_waiting, and OnDownloaded answers them all.
 */
#include "platform/services/remote_picture.h"

#include "core/debug.h"

namespace torvex::game {

Http::Ticket DownloadPicture(
    const std::string& address,
    std::function<void(const Shared<Texture>& picture, const std::string& error)> callback) {
    constexpr size_t kLargest = 8 << 20;
    constexpr int kLongestSide = 2048;  // a few bytes can unpack to any size
    struct Outcome {
        Shared<Texture> picture;
        std::string error;
    };
    // Carries the result from decode to the callback. Both run after this function has returned,
    // so they share its ownership.
    const auto outcome = std::make_shared<Outcome>();
    const auto decode = [outcome](const HttpResponse& response) {
        try {
            if (!response.IsGood()) throw Error(Format("status {0} {1}", response.status, response.error));
            // The size is checked before ReadPng unpacks anything. The longer side decides: 4096 x
            // 16 is refused, 2048 x 2048 passes.
            const Pixels size = ReadPngSize(response.body);
            if (std::max(size.width, size.height) > kLongestSide)
                throw Error(Format("{0} x {1} pixels are too many", size.width, size.height));
            outcome->picture = Make<Texture>(ReadPng(response.body));
            outcome->picture->m_repeats = false;
        } catch (const std::exception& reason) {  // nobody else would, on the network's thread
            outcome->error = reason.what();
        }
    };
    return Http::Send({.url = address, .largestAnswer = kLargest, .decode = decode},
                      [outcome, callback = std::move(callback)](const HttpResponse&) {
                          callback(outcome->picture, outcome->error);
                      });
}

RemotePicture::Token RemotePicture::Get(const std::string& address, const std::string& name,
                                        Callback callback) {
    m_waiting.emplace_back(++m_lastToken, std::move(callback));
    // Copied, because a callback run below may call Get again and raise m_lastToken, or destroy
    // this object.
    const Token token = m_lastToken;
    if (m_picture || address.empty()) {
        OnDownloaded(m_picture);
    } else if (m_download == 0) {
        m_download = DownloadPicture(
            address, [this, address, name](const Shared<Texture>& picture, const std::string& error) {
                if (picture)
                    picture->SetName(name);
                else
                    Debug::LogWarning("The picture {0} can't be shown: {1}", address, error);
                // Cleared before the callbacks run, so that one of them can call Get after a
                // failure and start a new download.
                m_download = 0;
                OnDownloaded(picture);
            });
    }
    return token;
}

void RemotePicture::RemoveCallback(Token token) {
    std::erase_if(m_waiting, [token](const auto& waiting) { return waiting.first == token; });
}

// Whoever is answered may let go of the last one who holds this.
void RemotePicture::OnDownloaded(const Shared<Texture>& arrived) {
    // The local copy keeps the picture for the whole loop, even if a callback calls Unload. The
    // queue is emptied first, so a Get from inside a callback doesn't change the list being
    // walked.
    const Shared<Texture> picture = m_picture = arrived;
    for (const auto& [token, callback] : std::exchange(m_waiting, {})) callback(picture);
}

void RemotePicture::Unload() {
    Http::Cancel(std::exchange(m_download, 0));
    m_picture = nullptr;
}

}  // namespace torvex::game
