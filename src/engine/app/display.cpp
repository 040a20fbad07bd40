#include "engine/app/display.h"

#include "engine/app/window.h"

namespace torvex {
namespace {

Vector2 g_pretended{1280, 720};
bool g_hasNotch = false, g_reducesMotion = false;

}  // namespace

Vector2 Display::Size() {
    return Window::IsOpen() ? Vector2(std::max(Window::Width(), 1), std::max(Window::Height(), 1))
                            : g_pretended;
}
float Display::Dpi() { return Size().y / 2.4f; }
void Display::Simulate(const Vector2& size) { g_pretended = size; }

// Those of a phone that is 390 points high when it lies on its side.
Vector4 Display::SafeInsets() { return g_hasNotch ? Vector4(47, 21, 47, 0) * (Size().y / 390) : Vector4(0); }
void Display::SimulateNotch(bool hasNotch) { g_hasNotch = hasNotch; }

bool Display::ReducesMotion() { return g_reducesMotion; }
void Display::SetReducesMotion(bool reducesIt) { g_reducesMotion = reducesIt; }

}  // namespace torvex
