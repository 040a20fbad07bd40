// Holds the one save of a game that keeps all of it in one tree. This game's features write their own files, so the
// format, the key and the cloud's events are only held.
#pragma once

#include <mutex>

#include "core/signal.h"
#include "engine/engine.h"
#include "platform/saves/vantor_save.h"

namespace torvex::game {

ENUM(SerializerType, int32_t, Json, Binary, EncryptedBinary)
ENUM(ConflictResolution, int32_t, Prompt, TakeServer, TakeLocal, Auto)

template <std::derived_from<VantorSaveRoot> T>
class VantorSaveManager : public Component {
public:
    // U is the game's own, registered manager.
    template <class U>
    static Ref<U> Create() {
        const Ref<Node> node = Node::Make("SaveManager");
        node->KeepAcrossScenes();
        const Ref<U> manager = node->Add<U>();
        manager->Init();
        return manager;
    }
    void Init() {
        Instance = this;
        m_current = nullptr;
    }
    static Shared<T> Current() { return Instance ? Instance->m_current : nullptr; }
    static void Log(const std::string& message) { Debug::Log("VantorSave: {0}", message); }

    void OnUpdate() override {
        std::unique_lock lock(m_lock);
        const auto actionsToProcess = std::exchange(m_actions, {});
        lock.unlock();
        for (const auto& action : actionsToProcess) Guard(this, "an action of the save", action);
    }

    static inline Ref<VantorSaveManager> Instance;
    static inline SerializerType SerializerFormat = SerializerType::Json;
    static inline std::array<uint8_t, 32> EncryptionKey{};
    static inline std::array<uint8_t, 16> EncryptionIV{};
    static inline Signal<bool, bool> CloudLoadComplete;
    static inline Signal<bool> CloudSaveComplete;
    static inline Signal<const Shared<T>&, const Shared<T>&> CloudConflict;

protected:
    void Queue(std::function<void()> action) {  // from any thread, for the next frame
        const std::lock_guard lock(m_lock);
        m_actions.push_back(std::move(action));
    }

    Shared<T> m_current;

private:
    std::mutex m_lock;
    std::vector<std::function<void()>> m_actions;
};

}  // namespace torvex::game
