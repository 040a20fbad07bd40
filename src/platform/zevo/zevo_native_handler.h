// The way to the promotion library of the phone and back.
#pragma once

#include "engine/engine.h"

namespace quillmark::zevo {

using namespace torvex;

class ZevoNativeHandler : public Component {
    REGISTERED(ZevoNativeHandler)
public:
    NESTED_ENUM(ZevoCallbacks, int32_t, onInitialized, onDataUpdated, onCompleted)

    static constexpr const char *NATIVE_INITIALIZE_METHOD_NAME = "initialize",
                                *NATIVE_PAUSE_METHOD_NAME = "onApplicationPause",
                                *NATIVE_VIEW_METHOD_NAME = "viewHandle",
                                *NATIVE_CLICK_METHOD_NAME = "clickHandle",
                                *NATIVE_CLAIM_METHOD_NAME = "updateClaimed";

    // The library. It answers by messages to the node "ZevoNativeHandler", each with one text.
    using NativeClass = std::function<void(const std::string& method, const std::vector<Value>& arguments)>;
    static void SetNativeClass(NativeClass nativeClass) { g_nativeClass = std::move(nativeClass); }

    static Ref<ZevoNativeHandler> CreateInstance();  // stays when the scene changes
    void SetupNativeHandlers(std::function<void(ZevoCallbacks, const std::string&)> callback) {
        m_nativeCallbackHandler = std::move(callback);
    }

    // All but the last reach the library in the next frame, in the order of the calls, from whatever thread.
    void Initialize(int32_t gameId, int32_t clientId, int32_t build, const std::string& environment);
    void OnCrossPromoView(int32_t gameId, const std::string& placement);
    void OnCrossPromoClick(int32_t gameId, const std::string& placement);
    void OnCrossPromoClaim(int32_t gameId, const std::string& placement);
    void OnApplicationStatusUpdate(bool isPaused);

    void HandleOnInitializeComplete(std::string text) { Tell(ZevoCallbacks::onInitialized, text); }
    void HandleOnDataUpdated(std::string text) { Tell(ZevoCallbacks::onDataUpdated, text); }
    void HandleOnComplete(std::string text) { Tell(ZevoCallbacks::onCompleted, text); }

private:
    static void FireBridgeCall(const std::string& method, std::vector<Value> arguments);
    void Tell(ZevoCallbacks kind, const std::string& text) const {
        if (m_nativeCallbackHandler) m_nativeCallbackHandler(kind, text);
    }

    static inline NativeClass g_nativeClass;
    std::function<void(ZevoCallbacks, const std::string&)> m_nativeCallbackHandler;
};

}  // namespace quillmark::zevo
