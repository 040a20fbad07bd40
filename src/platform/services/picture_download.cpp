/*
 * Fetches a PNG over HTTP and gives the callback either a texture or the reason why there is none.
 */
#include "platform/services/picture_download.h"

#include "core/format.h"

namespace torvex::game {

Http::Ticket DownloadPicture(const std::string& address,
                             std::function<void(const Shared<Texture>&, const std::string&)> callback) {
    // 8 << 20 is 8,388,608, or 8 MiB. It limits the answer as sent, not the decoded pixels.
    constexpr size_t kLargest = 8 << 20;
    return Http::Send({.url = address, .largestAnswer = kLargest},
                      [callback = std::move(callback)](const HttpResponse& response) {
                          Shared<Texture> picture;
                          std::string error;
                          try {
                              if (!response.IsGood())
                                  throw Error(Format("status {0} {1}", response.status, response.error));
                              picture = Make<Texture>(ReadPng(response.body));
                              picture->m_repeats = false;
                          } catch (const Error& reason) {
                              error = reason.what();
                          }
                          // Stands outside the try, so an Error thrown by the callback isn't
                          // mistaken for a failed download.
                          callback(picture, error);
                      });
}

}  // namespace torvex::game
