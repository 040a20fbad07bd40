/*
 * Turns touches, the wheel and keys into calls on the components they are meant for. Listen hooks
 * FollowAll into the frame; it follows each touch through press, move and release, then serves
 * keys to the selected component and the wheel to what lies under the pointer. g_fingers keeps
 * each touch's state between calls and g_selected the selection. Callbacks may disable or destroy
 * components, so targets are tested again before each call.
 */
#include "engine/uikit/pointer.h"
#include "engine/render/camera.h"

#include "engine/app/app.h"
#include "engine/app/display.h"
#include "engine/input/keys.h"
#include "engine/input/script.h"
#include "engine/object/lifecycle.h"
#include "engine/object/node_path.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/graphic.h"

namespace torvex {
namespace {

template <class Target>
struct Found {
    Ref<Component> component;  // tells whether it still lives
    Target* target = nullptr;
    // The plain pointer in target is good only as long as the component lives, so this has to be
    // asked before each use.
    explicit operator bool() const { return component && component->IsActiveAndEnabled(); }
    // Two empty ones are equal, so going from nothing to nothing counts as no change.
    bool operator==(const Found& other) const { return component == other.component; }
};

// The nearest one, the node itself included.
template <class Target>
Found<Target> FindTarget(Ref<Node> node) {
    // A touch on a label inside a button finds the button this way. Disabled targets are passed
    // over in favour of one further up.
    for (; node; node = node->Parent())
        for (Component* component : node->Components())
            if (auto* target = dynamic_cast<Target*>(component); target && component->IsActiveAndEnabled())
                return {component, target};
    return {};
}

struct Finger {
    PointerEvent event;
    Found<PressTarget> press, inside;  // inside: what the finger is on now
    Found<DragTarget> drag;
    bool isUnclaimed = true;  // no drag has begun
    bool isOnUi = false;
};
std::unordered_map<int, Finger> g_fingers;
Found<SelectTarget> g_selected;
bool g_isEnabled = true;

void Tell(const Found<SelectTarget>& found, void (SelectTarget::*callback)()) {
    if (found) Guard(found.component.Get(), "a selection", [&] { (found.target->*callback)(); });
}

template <class Target>
void Tell(const Found<Target>& found, void (Target::*callback)(const PointerEvent&),
          const PointerEvent& event) {
    if (found) Guard(found.component.Get(), "a touch", [&] { (found.target->*callback)(event); });
}

Ref<Node> NodeAt(const Vector2& pixel) {
    const auto hits = Canvas::HitsAt(pixel);
    return hits.empty() ? nullptr : hits.front().graphic->GetNode();
}

void Press(Finger& finger) {
    // Stays the node of the first contact, while event.node follows the finger.
    finger.event.pressed = finger.event.node;
    finger.isOnUi = finger.event.node != nullptr;
    finger.press = finger.inside = FindTarget<PressTarget>(finger.event.node);
    // A press on something that can't be selected clears the selection.
    Pointers::Select(finger.event.node);
    Tell(finger.press, &PressTarget::OnPointerEnter, finger.event);
    Tell(finger.press, &PressTarget::OnPointerDown, finger.event);
    Tell(FindTarget<DragTarget>(finger.event.node), &DragTarget::OnDragPossible, finger.event);
}

// Asks from the pressed node up who wants the drag. A list that takes it ends the press of the button in it.
void BeginDrag(Finger& finger) {
    // Cleared before anyone is asked, so a touch offers its drag once, even if nobody takes it.
    finger.isUnclaimed = false;
    Ref<Node> node = finger.event.pressed;
    while (const Found<DragTarget> drag = FindTarget<DragTarget>(node)) {
        bool wantsIt = false;
        Guard(drag.component.Get(), "a drag", [&] { wantsIt = drag.target->OnDragBegin(finger.event); });
        // Tested again, because OnDragBegin itself may have disabled or destroyed the component.
        if (wantsIt && drag) {
            finger.drag = drag;
            finger.event.isDragging = true;
            break;
        }
        // The search goes on above the node that declined. If its component is gone, there is no
        // way up and the search ends.
        node = drag.component ? drag.component->GetNode()->Parent() : nullptr;
    }
    // A node that takes the drag and also holds the press keeps both.
    const bool isOther =
        finger.drag && finger.press && finger.drag.component->GetNode() != finger.press.component->GetNode();
    if (!isOther) return;
    // With both fields emptied here, Release finds no press and sends no click.
    Tell(std::exchange(finger.inside, {}), &PressTarget::OnPointerExit, finger.event);
    Tell(std::exchange(finger.press, {}), &PressTarget::OnPointerUp, finger.event);
}

void Move(Finger& finger) {
    // During a drag nothing is entered or left, whatever the finger passes over.
    if (const auto now = FindTarget<PressTarget>(finger.event.node);
        !(now == finger.inside) && !finger.drag) {
        Tell(std::exchange(finger.inside, now), &PressTarget::OnPointerExit, finger.event);
        Tell(finger.inside, &PressTarget::OnPointerEnter, finger.event);
    }
    const float way = glm::distance(finger.event.position, finger.event.start);
    // Measured from where the finger came down, not along its path, and as a share of the
    // display's height. A finger that circles close to its start begins no drag.
    if (finger.isUnclaimed && way > Pointers::kDragDistance * Display::Size().y) BeginDrag(finger);
    Tell(finger.drag, &DragTarget::OnDrag, finger.event);
}

void Release(Finger& finger, bool isCancelled) {
    // The drop comes before OnDragEnd, so that the receiver is told while the dragging side hasn't
    // yet been told to finish.
    if (finger.drag && !isCancelled)
        Tell(FindTarget<DropTarget>(finger.event.node), &DropTarget::OnDrop, finger.event);
    Tell(finger.drag, &DragTarget::OnDragEnd, finger.event);
    Tell(finger.press, &PressTarget::OnPointerUp, finger.event);
    Tell(finger.inside, &PressTarget::OnPointerExit, finger.event);
    // Judged after the calls above: a button that was disabled by its own OnPointerUp gets no
    // click. The finger must also still be on the target it pressed.
    const bool isClick =
        !isCancelled && finger.press && finger.press == FindTarget<PressTarget>(finger.event.node);
    if (isClick) Tell(finger.press, &PressTarget::OnPointerClick, finger.event);
}

void Follow(const Touch& touch) {
    const bool isNew = touch.phase == TouchPhase::Began;
    if (isNew) g_fingers[touch.fingerId] = {};
    const auto known = g_fingers.find(touch.fingerId);
    // A touch whose beginning wasn't followed, such as one that began while pointers were switched
    // off, is ignored until it ends.
    if (known == g_fingers.end()) return;

    Finger finger = known->second;  // a press may open what listens to touches itself
    finger.event.finger = touch.fingerId;
    finger.event.tapCount = touch.tapCount;
    finger.event.position = touch.position;
    finger.event.delta = touch.deltaPosition;
    // A thumb that rests, as on a steering corner, costs no search.
    if (touch.phase != TouchPhase::Stationary) finger.event.node = NodeAt(touch.position);
    if (isNew) finger.event.start = touch.position;

    const bool isOver = touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled;
    // A drag is followed even when the finger rests, so its target keeps getting OnDrag.
    if (isNew)
        Press(finger);
    else if (touch.deltaPosition != Vector2(0) || finger.drag)
        Move(finger);
    if (isOver) {
        Release(finger, touch.phase == TouchPhase::Cancelled);
        g_fingers.erase(touch.fingerId);
    } else {
        // Until this point IsOnUi answers from the state stored before this touch was followed.
        g_fingers[touch.fingerId] = finger;
    }
}

Vector2 MiddleOf(Rectangle& rectangle) {
    const auto corners = rectangle.WorldCorners();
    // Corners 0 and 2 are taken as opposite ones, whose mean is the middle even when the rectangle
    // is turned.
    const Vector3 middle = (corners[0] + corners[2]) * 0.5f;
    // Under a world canvas the middle has to go through the camera to become a pixel. Otherwise
    // its coordinates are used as pixels directly.
    for (Ref<Node> node = rectangle.GetNode(); node; node = node->Parent())
        if (const Ref<Canvas> canvas = node->Find<Canvas>(); canvas && canvas->m_mode == Canvas::Mode::World)
            if (const Ref<Camera> camera = canvas->m_worldCamera ? canvas->m_worldCamera : Camera::Main())
                return Vector2(camera->ToScreen(middle));
    return Vector2(middle);
}

bool ReachesSelected(std::string_view key) {
    // The key is checked first, so the search for hits runs only while it is pressed.
    const Ref<Rectangle> place =
        g_selected && Keys::IsPressed(key) ? g_selected.component->Find<Rectangle>() : nullptr;
    // Keys reach the selection only if a touch on its middle would too. One that is covered by a
    // popup gets none.
    return place && FindTarget<SelectTarget>(NodeAt(MiddleOf(*place))) == g_selected;
}

void FollowKeys() {
    Tell(g_selected, &SelectTarget::OnUpdateSelected);
    for (const auto& [key, number] : DescribeEnum(MoveDirection{}).Members()) {  // named like their keys
        const auto direction = static_cast<MoveDirection>(number);
        // g_selected is read anew for each key, since OnMove may have passed the selection on.
        if (ReachesSelected(key))
            Guard(g_selected.component.Get(), "a selection", [&] { g_selected.target->OnMove(direction); });
    }
    if (ReachesSelected("Return") || ReachesSelected("Keypad Enter"))
        Tell(g_selected, &SelectTarget::OnSubmit);
    if (ReachesSelected("Escape")) Tell(g_selected, &SelectTarget::OnCancel);
}

void FollowAll() {
    if (!g_isEnabled) {
        // The map is emptied before the callbacks run, and the fingers count as cancelled: drags
        // and presses end, but without drop or click.
        for (auto& [id, finger] : std::exchange(g_fingers, {})) Release(finger, true);
        return;
    }
    static std::vector<Touch> touches;
    touches = Touches::All();
    for (const Touch& touch : touches) Follow(touch);
    // Runs after the touches, so keys go to what a touch has just selected.
    FollowKeys();
    if (Touches::Wheel() == Vector2(0)) return;
    PointerEvent event;
    event.position = event.start = Touches::Pointer();
    event.delta = Touches::Wheel();
    event.node = NodeAt(event.position);
    Tell(FindTarget<WheelTarget>(event.node), &WheelTarget::OnWheel, event);
}

// The middle of what a script wants to press.
std::optional<Vector2> FindPlace(const std::string& path) {
    const Ref<Node> node = ResolvePath(Lifecycle::SceneRoot(), path.starts_with('/') ? path : "/" + path);
    const Ref<Rectangle> rectangle = node && node->IsActive() ? node->Find<Rectangle>() : nullptr;
    return rectangle ? std::optional(MiddleOf(*rectangle)) : std::nullopt;
}

}  // namespace

void Pointers::Listen() {
    // The static's initialiser runs once, so calling Listen again doesn't hook FollowAll in twice.
    [[maybe_unused]] static const bool isListening = [] {
        Touches::All();  // sampled first
        App::On(FrameStep::Outside, -800, FollowAll);
        InputScript::findPlace = FindPlace;
        return true;
    }();
}

std::vector<std::pair<Ref<Node>, Vector2>> Pointers::Reachable() {
    std::vector<std::pair<Ref<Node>, Vector2>> found;
    const auto answers = [](Component& component) {
        // While pointers are switched off nothing answers, and the list comes out empty.
        return g_isEnabled && dynamic_cast<PressTarget*>(&component);
    };
    for (Component* component : ComponentsThat(answers, Inactive::Skip)) {
        const Ref<Rectangle> place = component->Find<Rectangle>();
        if (!place) continue;
        const Vector2 pixel = MiddleOf(*place), size = Display::Size();
        const bool isOnDisplay = pixel.x > 0 && pixel.y > 0 && pixel.x < size.x && pixel.y < size.y;
        // Looks up what lies at the middle and keeps the component only if the search comes back
        // to it. This drops buttons covered by something else.
        if (isOnDisplay && FindTarget<PressTarget>(NodeAt(pixel)).component == Ref(component))
            found.emplace_back(component->GetNode(), pixel);
    }
    return found;
}

void Pointers::Tap(const Ref<Node>& button) {
    const Found<PressTarget> target = FindTarget<PressTarget>(button);
    // The node must hold the target itself; the label inside a button isn't enough.
    if (!g_isEnabled || !target || target.component->GetNode() != button || !button->IsActive()) return;
    PointerEvent event;
    event.position = event.start = MiddleOf(*button->Find<Rectangle>());
    event.node = event.pressed = NodeAt(event.position);
    // A covered button isn't tapped, just as a finger couldn't reach it.
    if (!(FindTarget<PressTarget>(event.node) == target)) return;
    // Neither enter and exit nor the selection take part, and g_fingers stays untouched.
    Tell(target, &PressTarget::OnPointerDown, event);
    Tell(target, &PressTarget::OnPointerUp, event);
    Tell(target, &PressTarget::OnPointerClick, event);
}

Ref<Node> Pointers::Selected() { return g_selected ? g_selected.component->GetNode() : nullptr; }

void Pointers::Select(const Ref<Node>& node) {
    const Found<SelectTarget> target = FindTarget<SelectTarget>(node);
    if (target == g_selected) return;
    // g_selected changes before the call, so an OnDeselect that asks for the selection sees the
    // new one.
    Tell(std::exchange(g_selected, target), &SelectTarget::OnDeselect);
    Tell(target, &SelectTarget::OnSelect);
}

// Fingers that are down aren't released here but by the next FollowAll.
void Pointers::SetEnabled(bool isEnabled) { g_isEnabled = isEnabled; }
bool Pointers::IsEnabled() { return g_isEnabled; }

bool Pointers::IsOnUi(int finger) {
    if (!g_isEnabled) return true;  // whoever switched it off has the screen
    const auto known = g_fingers.find(finger);
    // Settled at the press: a finger that came down on the UI still counts after sliding off it.
    // An unknown finger isn't on it.
    return known != g_fingers.end() && known->second.isOnUi;
}

}  // namespace torvex
