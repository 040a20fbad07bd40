// Asynchronous loading of images and other files, from the game's content or from the web. Only a few loads start
// in each frame, and requests for the same file share one.
#pragma once

#include "engine/net/http.h"
#include "engine/object/component.h"
#include "engine/resource/resources.h"

namespace torvex {

class AsyncLoadDelegate : public Component {
    REGISTERED(AsyncLoadDelegate)
public:
    // The actions run in a later frame, in the order of asking. They get none when there is no such resource.
    template <class T>
    void LoadResource(const std::string& name, std::function<void(const Shared<T>&)> action) {
        const auto load = [](const std::string& path, const Done& done) {
            Resources::LoadInBackground<T>(path, [done](const Shared<Resource>& found) {
                done({found, nullptr});
            });
        };
        Add(T::kFolder, name, load, [action](const Loaded& loaded) { action(loaded.resource.As<T>()); });
    }
    // The same for an address; none when the download failed. Only http and https are asked.
    void LoadWWW(const std::string& address, std::function<void(const HttpResponse*)> action);

    void OnUpdate() override;

    int m_maxLoadsPerFrame = 6;
    bool m_logEnabled = false;  // tells when each load begins

private:
    enum class LoadState : uint8_t { Waiting, Loading, Finished };
    struct Loaded {
        Shared<Resource> resource;
        const HttpResponse* page;
    };
    using Action = std::function<void(const Loaded&)>;
    using Done = Action;
    struct Loader {
        std::string_view kind;  // a folder of the content, or "web"
        std::string path;
        void (*load)(const std::string& path, const Done& done);
        std::vector<Action> completeActions;
        LoadState state = LoadState::Waiting;
    };
    void Add(std::string_view kind, const std::string& path,
             void (*load)(const std::string& path, const Done& done), Action action);
    void AsyncLoadDelegateLog(const std::string& message) const;
    static void Finish(Loader& loader, const Loaded& loaded);

    std::deque<std::shared_ptr<Loader>> m_loadersWaiting;
    std::vector<std::shared_ptr<Loader>> m_loadersLoading;
};

}  // namespace torvex
