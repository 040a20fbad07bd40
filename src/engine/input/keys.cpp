/*
 * Turns fed window events into the keys that are down and those that changed in this frame. Feed
 * only queues; BeginFrame clears the lists of the last frame and works through the queue, so the
 * answers stay the same for a whole frame.
 */
#include "engine/input/keys.h"

#include "engine/input/touches.h"

namespace torvex {
namespace {

std::vector<WindowEvent> g_fed;  // not yet seen by the game
std::vector<std::string> g_down, g_pressed, g_released;
std::string g_typed;

bool Holds(const std::vector<std::string>& keys, std::string_view key) {
    Touches::All();  // from now on the frame takes input
    return std::find(keys.begin(), keys.end(), key) != keys.end();
}

}  // namespace

bool Keys::IsDown(std::string_view key) { return Holds(g_down, key); }
bool Keys::IsPressed(std::string_view key) { return Holds(g_pressed, key); }
bool Keys::IsReleased(std::string_view key) { return Holds(g_released, key); }
bool Keys::IsAnyPressed() { return !g_pressed.empty(); }
const std::string& Keys::Typed() { return g_typed; }

void Keys::Feed(const WindowEvent& event) {
    Touches::All();
    g_fed.push_back(event);
}

void Keys::BeginFrame() {
    g_pressed.clear();
    g_released.clear();
    g_typed.clear();
    for (const WindowEvent& event : std::exchange(g_fed, {})) {
        if (event.kind == WindowEvent::Kind::Text) g_typed += event.text;
        // A key that is already down counts as no new press, so repeated KeyDown events are
        // dropped.
        if (event.kind == WindowEvent::Kind::KeyDown && !Holds(g_down, event.text)) {
            g_down.push_back(event.text);
            g_pressed.push_back(event.text);
        }
        // A key that came down and went up within one batch is both pressed and released, but not
        // down.
        if (event.kind == WindowEvent::Kind::KeyUp && std::erase(g_down, event.text) > 0)
            g_released.push_back(event.text);
    }
}

}  // namespace torvex
