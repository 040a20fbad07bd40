#include "engine/app/window.h"

#include <GL/glx.h>
#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#undef None

#include "core/error.h"
#include "core/files.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/app/clock.h"
#include "engine/app/graphics_driver.h"

namespace torvex {
namespace {

SDL_Window* g_window = nullptr;
int g_width = 0, g_height = 0;
bool g_isShown = true;
std::vector<WindowEvent> g_events;
std::vector<SDL_FingerID> g_fingers;  // those that touch the screen; the place is the pointer's number

void Add(WindowEvent::Kind kind, int pointer, Vector2 fromTopLeft) {
    g_events.push_back({kind, pointer, {fromTopLeft.x, static_cast<float>(g_height) - fromTopLeft.y}, ""});
}

int PointerOf(SDL_FingerID finger) {
    const auto free = std::find(g_fingers.begin(), g_fingers.end(), SDL_FingerID{-1});
    auto place = std::find(g_fingers.begin(), g_fingers.end(), finger);
    if (place == g_fingers.end()) {
        place = free == g_fingers.end() ? g_fingers.insert(free, finger) : free;
        *place = finger;
    }
    return static_cast<int>(place - g_fingers.begin()) + 1;
}

void TakeFinger(const SDL_TouchFingerEvent& touch, WindowEvent::Kind kind) {
    const int pointer = PointerOf(touch.fingerId);
    Add(kind, pointer, {touch.x * static_cast<float>(g_width), touch.y * static_cast<float>(g_height)});
    if (kind == WindowEvent::Kind::PointerUp) g_fingers[static_cast<size_t>(pointer - 1)] = -1;
}

void TakeWindowChange(const SDL_WindowEvent& change) {
    switch (change.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED: SDL_GetWindowSizeInPixels(g_window, &g_width, &g_height); break;
        case SDL_WINDOWEVENT_HIDDEN:
        case SDL_WINDOWEVENT_MINIMIZED:
            g_isShown = false;
            App::SetPaused(true);
            break;
        case SDL_WINDOWEVENT_SHOWN:
        case SDL_WINDOWEVENT_RESTORED:
            g_isShown = true;
            App::SetPaused(false);
            break;
        case SDL_WINDOWEVENT_FOCUS_LOST:
            App::SetFocused(Clock::IsHeadless());  // in simulated time nobody plays
            SDL_EnableScreenSaver();
            break;
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            App::SetFocused(true);
            SDL_DisableScreenSaver();
            break;
        default: break;
    }
}

bool IsPaste(const SDL_KeyboardEvent& key) {
    return key.type == SDL_KEYDOWN && key.keysym.sym == SDLK_v &&
           (key.keysym.mod & (KMOD_CTRL | KMOD_GUI)) != 0;
}

std::string ClipboardText() {
    char* copied = SDL_GetClipboardText();
    const std::string text = copied;
    SDL_free(copied);
    return text;
}

// What is pasted counts as typed.
void Take(const SDL_Event& event) {
    using Kind = WindowEvent::Kind;
    const auto number = [](int value) { return static_cast<float>(value); };
    switch (event.type) {
        case SDL_QUIT: App::Quit(); break;
        case SDL_APP_LOWMEMORY: App::NotifyLowMemory(); break;
        case SDL_WINDOWEVENT: TakeWindowChange(event.window); break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.which != SDL_TOUCH_MOUSEID && event.button.button == SDL_BUTTON_LEFT)
                Add(event.type == SDL_MOUSEBUTTONDOWN ? Kind::PointerDown : Kind::PointerUp, 0,
                    {number(event.button.x), number(event.button.y)});
            break;
        case SDL_MOUSEMOTION:
            if (event.motion.which != SDL_TOUCH_MOUSEID)
                Add(Kind::PointerMoved, 0, {number(event.motion.x), number(event.motion.y)});
            break;
        case SDL_MOUSEWHEEL:
            g_events.push_back({Kind::Scrolled, 0, {event.wheel.preciseX, event.wheel.preciseY}, ""});
            break;
        case SDL_FINGERDOWN: TakeFinger(event.tfinger, Kind::PointerDown); break;
        case SDL_FINGERMOTION: TakeFinger(event.tfinger, Kind::PointerMoved); break;
        case SDL_FINGERUP: TakeFinger(event.tfinger, Kind::PointerUp); break;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            if (IsPaste(event.key)) g_events.push_back({Kind::Text, 0, Vector2(0), ClipboardText()});
            if (!event.key.repeat)
                g_events.push_back({event.type == SDL_KEYDOWN ? Kind::KeyDown : Kind::KeyUp, 0, Vector2(0),
                                    SDL_GetKeyName(event.key.keysym.sym)});
            break;
        case SDL_JOYDEVICEADDED: SDL_JoystickOpen(event.jdevice.which); break;
        case SDL_JOYDEVICEREMOVED:
            if (SDL_Joystick* joystick = SDL_JoystickFromInstanceID(event.jdevice.which))
                SDL_JoystickClose(joystick);
            break;
        case SDL_JOYBUTTONDOWN:
        case SDL_JOYBUTTONUP:
            g_events.push_back({event.type == SDL_JOYBUTTONDOWN ? Kind::KeyDown : Kind::KeyUp, 0, Vector2(0),
                                "Joystick " + std::to_string(event.jbutton.button)});
            break;
        case SDL_TEXTINPUT: g_events.push_back({Kind::Text, 0, Vector2(0), event.text.text}); break;
        default: break;
    }
}

// Phones tell when memory runs short; here somebody has to look.
void WatchMemory() {
    constexpr double kPause = 5;          // seconds
    constexpr uint64_t kLeastShare = 20;  // one part in so many has to be free
    static double nextLook = 0;
    static bool isShort = false;
    if (Clock::RealTime() < nextLook) return;
    nextLook = Clock::RealTime() + kPause;
    const std::string facts = ReadFile("/proc/meminfo").value_or("");
    const auto kilobytes = [&](const char* name) {
        const size_t at = facts.find(name);
        return at == facts.npos ? 0 : std::strtoull(facts.c_str() + at + std::strlen(name), nullptr, 10);
    };
    const uint64_t total = kilobytes("MemTotal:"), available = kilobytes("MemAvailable:");
    const bool wasShort = std::exchange(isShort, available < total / kLeastShare);
    if (isShort && !wasShort) App::NotifyLowMemory();
}

void TakeAll() {
    WatchMemory();
    g_events.clear();
    SDL_Event event;
    while (SDL_PollEvent(&event)) Take(event);
}

// With its title bar, which would be out of reach above a small display. Where it may grow, it takes two thirds of the
// height, or an upright display's whole width.
void FitIntoDisplay(bool mayGrow) {
    int top = 0, left = 0, bottom = 0, right = 0;
    SDL_PumpEvents();  // they tell the size of the borders
    SDL_GetWindowBordersSize(g_window, &top, &left, &bottom, &right);
    SDL_Rect room;
    if (SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(g_window), &room) != 0) return;
    room.w -= left + right;
    room.h -= top + bottom;

    int width = 0, height = 0;
    SDL_GetWindowSize(g_window, &width, &height);
    const std::pair asOpened(width, height);
    if (mayGrow) {
        height = std::max(height, std::min(room.h * 2 / 3, room.w * 9 / 16));
        width = height * 16 / 9;
    }
    width = std::min(width, room.w);
    height = std::min(height, room.h);
    if (std::pair(width, height) == asOpened) return;
    SDL_SetWindowSize(g_window, width, height);
    SDL_SetWindowPosition(g_window, room.x + left + (room.w - width) / 2,
                          room.y + top + (room.h - height) / 2);
}

// Drivers read these variables once, when they start.
void PrepareDriver() {
    // The software driver reads garbage when a shader asks for the colour that it is about to replace.
    std::string extensions = "-GL_EXT_shader_framebuffer_fetch";
    if (Arguments::Has("as-card")) {
        setenv("force_gl_renderer", "software, taken for a graphics card", 1);
        // Only cards are asked for this filter. The software driver hangs in it when a race is paused.
        extensions += " -GL_EXT_texture_filter_anisotropic -GL_ARB_texture_filter_anisotropic";
    }
    setenv("MESA_EXTENSION_OVERRIDE", extensions.c_str(), 0);
}

// The one that the renderer will choose, as text: some drivers draw into no other. Empty when there is none.
std::string VisualToDrawWith() {
    ::Display* const display = XOpenDisplay(nullptr);
    if (!display) return "";
    const int wanted[] = {GLX_DOUBLEBUFFER, True, GLX_DEPTH_SIZE, 24, 0};
    int count = 0;
    GLXFBConfig* const configs = glXChooseFBConfig(display, DefaultScreen(display), wanted, &count);
    XVisualInfo* const visual = count > 0 ? glXGetVisualFromFBConfig(display, configs[0]) : nullptr;
    const std::string id = visual ? std::to_string(visual->visualid) : "";
    if (visual) XFree(visual);
    if (configs) XFree(configs);
    XCloseDisplay(display);
    return id;
}

// When the display ends, as at logging out, the X library would call exit. That destroys what other threads still use.
int EndAtOnce(::Display*) { std::_Exit(1); }

}  // namespace

void Window::Open(const std::string& title, int width, int height) {
    const bool fitsDisplay = width == 0;
    if (fitsDisplay) width = 1280, height = 720;
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_APP_NAME, title.c_str());
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");  // until the window has the focus
    // The renderer draws through X, whatever the player's environment asks for.
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "x11", SDL_HINT_OVERRIDE);
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // who comes back by a click on a button means it
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        throw Error(std::string("There is no X display to open a window on (Wayland needs Xwayland): ") +
                    SDL_GetError());
    XSetIOErrorHandler(&EndAtOnce);
    PrepareDriver();
    SDL_SetHint(SDL_HINT_VIDEO_X11_WINDOW_VISUALID, VisualToDrawWith().c_str());
    g_window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                                SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    SDL_SetHint(SDL_HINT_VIDEO_X11_WINDOW_VISUALID, "");  // the window that asks the driver has its own
    if (!g_window) throw Error(std::string("The window can't be opened: ") + SDL_GetError());
    // A picture has the size that it was given. A program that draws takes its time for each pixel.
    if (!Clock::IsHeadless()) FitIntoDisplay(fitsDisplay && !IsDrawnBySoftware());
    SDL_GetWindowSizeInPixels(g_window, &g_width, &g_height);
    SDL_InitSubSystem(SDL_INIT_JOYSTICK);  // the game plays without, too
    [[maybe_unused]] static const bool isListening = (App::On(FrameStep::Outside, -1000, TakeAll), true);
}

void Window::SetIcon(Pixels icon) {
    SDL_Surface* const surface = SDL_CreateRGBSurfaceWithFormatFrom(
        icon.rgba.data(), icon.width, icon.height, 32, icon.width * 4, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(g_window, surface);
    SDL_FreeSurface(surface);
}

void Window::Hide() {
    if (g_window) SDL_HideWindow(g_window);
}

void Window::Close() {
    if (!g_window) return;
    SDL_DestroyWindow(g_window);
    g_window = nullptr;
    // One by one, as they were started, or the events of this window would wait for the next.
    SDL_QuitSubSystem(SDL_INIT_JOYSTICK);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool Window::IsOpen() { return g_window != nullptr; }
int Window::Width() { return g_width; }
int Window::Height() { return g_height; }
int Window::RefreshRate() {
    SDL_DisplayMode mode{};
    const bool isKnown =
        g_window && SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(g_window), &mode) == 0;
    return isKnown && mode.refresh_rate > 0 ? mode.refresh_rate : std::numeric_limits<int>::max();
}
bool Window::IsShown() { return g_isShown; }
const std::vector<WindowEvent>& Window::Events() { return g_events; }

// Only a context knows, so a hidden window lends one for a moment.
namespace {

GraphicsFacts AskGraphicsDriver() {
    constexpr unsigned kVendor = 0x1F00, kRenderer = 0x1F01, kVersion = 0x1F02;
    constexpr unsigned kLargestTexture = 0x0D33, kDrawBuffers = 0x8824;
    // The renderer draws with no older one.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 4);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 1);
    SDL_Window* const hidden = SDL_CreateWindow("", 0, 0, 16, 16, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
    SDL_GLContext context = hidden ? SDL_GL_CreateContext(hidden) : nullptr;
    GraphicsFacts driver;
    if (context) {
        using GetText = const unsigned char* (*)(unsigned);
        const auto getText = reinterpret_cast<GetText>(SDL_GL_GetProcAddress("glGetString"));
        for (const auto& [name, fact] :
             {std::pair(kVendor, &driver.vendor), {kRenderer, &driver.chip}, {kVersion, &driver.version}})
            if (const auto* text = getText ? getText(name) : nullptr)
                *fact = reinterpret_cast<const char*>(text);
        using GetNumber = void (*)(unsigned, int*);
        if (const auto getNumber = reinterpret_cast<GetNumber>(SDL_GL_GetProcAddress("glGetIntegerv")))
            getNumber(kLargestTexture, &driver.largestTexture),
                getNumber(kDrawBuffers, &driver.renderTargets);
        SDL_GL_DeleteContext(context);
    }
    if (hidden) SDL_DestroyWindow(hidden);
    return driver;
}

}  // namespace

// Asked once.
const GraphicsFacts& Graphics() {
    static const GraphicsFacts unknown;
    if (!Window::IsOpen()) return unknown;
    static const GraphicsFacts driver = AskGraphicsDriver();
    return driver;
}

std::string Window::GraphicsDriver() { return Graphics().chip; }
int LargestTexture() { return Graphics().largestTexture; }

bool Window::IsDrawnBySoftware() {
    const std::string driver = GraphicsDriver();
    const auto isDrawnBy = [&](const char* program) { return driver.find(program) != driver.npos; };
    return isDrawnBy("llvmpipe") || isDrawnBy("softpipe") || isDrawnBy("swrast");
}

void Window::SetClipboard(const std::string& text) {
    if (IsOpen()) SDL_SetClipboardText(text.c_str());
}

void* Window::NativeHandle() {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(g_window, &info) || info.subsystem != SDL_SYSWM_X11)
        throw Error("The window system isn't X");
    return reinterpret_cast<void*>(info.info.x11.window);
}

}  // namespace torvex
