/*
 * Queues loads, starts a limited number in each update and passes the result to everyone who
 * asked. Add joins a request to an unfinished loader of the same kind and path, or puts a new one
 * in the waiting list. OnUpdate moves loaders to the loading list and starts them, and Finish runs
 * their actions.
 */
#include "engine/resource/async_load.h"

#include "core/debug.h"
#include "engine/engine.h"

namespace torvex {

DESCRIBE(AsyncLoadDelegate, Component) { FIELDS(m_logEnabled, m_maxLoadsPerFrame); }

void AsyncLoadDelegate::LoadWWW(const std::string& address, std::function<void(const HttpResponse*)> action) {
    const auto load = [](const std::string& path, const Done& done) {
        Http::Send({path}, [done](const HttpResponse& answer) {
            // A failed request still runs the action, with null. The answer is lent for the call,
            // so an action copies what it wants to keep.
            done({nullptr, answer.IsGood() ? &answer : nullptr});
        });
    };
    Add("web", address, load, [action](const Loaded& loaded) { action(loaded.page); });
}

void AsyncLoadDelegate::Add(std::string_view kind, const std::string& path,
                            void (*load)(const std::string& path, const Done& done), Action action) {
    if (path.empty()) return;
    const auto isSame = [&](const std::shared_ptr<Loader>& loader) {
        // A finished loader stays listed until the next update, but would never run an action
        // added now.
        return loader->state != LoadState::Finished && loader->kind == kind && loader->path == path;
    };
    for (const auto& loader : m_loadersLoading)
        if (isSame(loader)) return loader->completeActions.push_back(std::move(action));
    for (const auto& loader : m_loadersWaiting)
        if (isSame(loader)) return loader->completeActions.push_back(std::move(action));
    m_loadersWaiting.push_back(std::make_shared<Loader>(Loader{kind, path, load, {std::move(action)}}));
}

void AsyncLoadDelegate::OnUpdate() {
    for (int i = 0; i < m_maxLoadsPerFrame && !m_loadersWaiting.empty(); ++i) {
        const std::shared_ptr<Loader> loader = std::move(m_loadersWaiting.front());
        m_loadersWaiting.pop_front();
        m_loadersLoading.push_back(loader);
        // Set before the load starts, since an answer within that call sets Finished, which must
        // last.
        loader->state = LoadState::Loading;
        AsyncLoadDelegateLog("loading " + loader->path);
        // The component may be gone when the answer comes; the loader lives on in this callback.
        loader->load(loader->path, [self = Ref(this), loader](const Loaded& loaded) {
            if (self) Finish(*loader, loaded);
        });
    }
    std::erase_if(m_loadersLoading, [](const auto& loader) { return loader->state == LoadState::Finished; });
}

// An action may ask for the same thing again and joins this loader then; one that fails stops nobody.
void AsyncLoadDelegate::Finish(Loader& loader, const Loaded& loaded) {
    for (size_t i = 0; i < loader.completeActions.size(); ++i) {
        // A copy, because an action that joins may make the vector move its elements.
        const Action action = loader.completeActions[i];
        try {
            action(loaded);
        } catch (const std::exception& error) {
            Debug::LogException(error, "after loading {0}", loader.path);
        }
    }
    loader.state = LoadState::Finished;
}

void AsyncLoadDelegate::AsyncLoadDelegateLog(const std::string& message) const {
    if (Debug::isDebugBuild && m_logEnabled) Debug::Log("{0}: {1}", Clock::RealTime(), message);
}

}  // namespace torvex
