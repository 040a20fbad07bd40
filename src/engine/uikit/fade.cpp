/*
 * Runs each fade as a routine that moves the alpha a little every frame. The map holds the running
 * routine of each object, so a new fade can stop the old one first and then start from the alpha
 * it left.
 */
#include "engine/uikit/fade.h"

#include "engine/app/clock.h"
#include "engine/object/deferred_action.h"

namespace torvex {
namespace {

// By the number of the object: a new one may get the address of a dead one.
std::unordered_map<uint64_t, RoutineHandle> g_running;

float AlphaOf(const CanvasGroup& group) { return group.Alpha(); }
float AlphaOf(const Graphic& graphic) { return graphic.Tint().a; }
void SetAlpha(CanvasGroup& group, float alpha) { group.SetAlpha(alpha); }
void SetAlpha(Graphic& graphic, float alpha) { graphic.SetTint(graphic.Tint().WithAlpha(alpha)); }

template <class T>
Routine CrossFadeAlphaRoutine(Ref<T> faded, Fade fade) {
    if (!faded) co_return;
    // Noted now, because the object may die while the routine waits, and its entry still has to be
    // erased.
    const uint64_t number = faded->Serial();
    if (fade.setActive && !faded->GetNode()->IsActiveSelf()) {
        faded->GetNode()->SetActive(true);
        SetAlpha(*faded, 0);
    }
    const float start = AlphaOf(*faded);
    for (float progress = 0; faded && progress <= 1;) {
        // Eases in and out: a quarter of the way gives 0.0625 * 2.5 = 0.156, and half gives 0.5.
        const float eased = progress * progress * (3 - 2 * progress);
        SetAlpha(*faded, Lerp(start, fade.alpha, eased));
        const float step = fade.ignoreTimeScale ? Clock::UnscaledStep() : Clock::Step();
        // Without a duration, 2 ends the loop after one frame and avoids dividing by zero.
        progress = fade.duration > 0 ? progress + step / fade.duration : 2;
        co_await NextFrame();
    }
    g_running.erase(number);
    if (!faded) co_return;
    // The last pass seldom lands on exactly 1, so the target is set here. That also makes the
    // comparison with 0 below reliable.
    SetAlpha(*faded, fade.alpha);
    if (fade.setActive && fade.alpha == 0) faded->GetNode()->SetActive(false);
}

template <class T>
void Start(const Ref<T>& faded, const Fade& fade) {
    if (const auto found = g_running.find(faded->Serial()); found != g_running.end())
        RoutineHelper::StopRoutine(found->second);
    const uint64_t number = faded->Serial();
    g_running[number] = RoutineHelper::StartRoutine(CrossFadeAlphaRoutine(faded, fade));
}

}  // namespace

void CrossFadeAlpha(const Ref<CanvasGroup>& group, const Fade& fade) {
    if (group) Start(group, fade);
}

void CrossFadeAlpha(const Ref<Node>& node, const Fade& fade) {
    if (const Ref<CanvasGroup> group = node->Find<CanvasGroup>()) return Start(group, fade);
    if (const Ref<Graphic> graphic = node->Find<Graphic>())
        return Start(graphic, {fade.alpha, fade.duration, fade.ignoreTimeScale});
    if (fade.setActive) node->SetActive(fade.alpha != 0);
}

}  // namespace torvex
