/*
 * Carries calls to the promotion library and hands its answers to one callback. An outgoing call
 * becomes a method name with a list of values and waits for the main thread, except the pause
 * call, which goes straight through.
 */
#include "platform/zevo/zevo_native_handler.h"

#include "engine/app/main_thread.h"

namespace quillmark::zevo {

DESCRIBE(ZevoNativeHandler, Component) {
    OPERATIONS(HandleOnInitializeComplete, HandleOnDataUpdated, HandleOnComplete);
}

Ref<ZevoNativeHandler> ZevoNativeHandler::CreateInstance() {
    // The library addresses its answers to this name, so the two must agree.
    const Ref<Node> node = Node::Make("ZevoNativeHandler");
    node->KeepAcrossScenes();
    return node->Add<ZevoNativeHandler>();
}

void ZevoNativeHandler::Initialize(int32_t gameId, int32_t clientId, int32_t build,
                                   const std::string& environment) {
    // The empty value holds the first place, so that gameId stays the second argument.
    const Value activity;  // only a phone has one
    FireBridgeCall(NATIVE_INITIALIZE_METHOD_NAME, {activity, gameId, clientId, build, environment});
}

void ZevoNativeHandler::OnCrossPromoView(int32_t gameId, const std::string& placement) {
    FireBridgeCall(NATIVE_VIEW_METHOD_NAME, {gameId, placement});
}
void ZevoNativeHandler::OnCrossPromoClick(int32_t gameId, const std::string& placement) {
    FireBridgeCall(NATIVE_CLICK_METHOD_NAME, {gameId, placement});
}
void ZevoNativeHandler::OnCrossPromoClaim(int32_t gameId, const std::string& placement) {
    FireBridgeCall(NATIVE_CLAIM_METHOD_NAME, {gameId, placement});
}

void ZevoNativeHandler::OnApplicationStatusUpdate(bool isPaused) {
    if (g_nativeClass) g_nativeClass(NATIVE_PAUSE_METHOD_NAME, {isPaused});
}

void ZevoNativeHandler::FireBridgeCall(const std::string& method, std::vector<Value> arguments) {
    // The task owns its arguments, since it runs after the caller has returned. The library is
    // looked up only then; without one the call is dropped.
    MainThread::Post([method, arguments = std::move(arguments)] {
        if (g_nativeClass) g_nativeClass(method, arguments);
    });
}

}  // namespace quillmark::zevo
