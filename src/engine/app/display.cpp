#include "engine/app/display.h"

#include "engine/app/window.h"

namespace torvex {
namespace {

Vector2 g_pretended{1280, 720};

}  // namespace

Vector2 Display::Size() {
    return Window::IsOpen() ? Vector2(std::max(Window::Width(), 1), std::max(Window::Height(), 1))
                            : g_pretended;
}
float Display::Dpi() { return Window::IsOpen() ? Window::Dpi() : 0; }
void Display::Simulate(const Vector2& size) { g_pretended = size; }

}  // namespace torvex
