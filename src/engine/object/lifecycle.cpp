/*
 * Takes nodes and components from creation through the callbacks of each frame to their end. Trees
 * are built detached; once attached, UpdateActivation finds what changed its state and Wake runs
 * OnCreate and OnEnable. A component enabled for the first time waits in g_toStart until RunStarts
 * joins it to the walks that Run goes through. Destroy only notes a time, EndFrame acts on it, and
 * memory waits in g_dead until then. Callbacks may create or destroy objects, so lists are copied
 * or swapped out and hold a Ref that is tested before use.
 */
#include "engine/object/lifecycle.h"

#include "core/log.h"
#include "engine/app/clock.h"

namespace torvex {
namespace {

// Components that take one callback of the frame: lower numbers first, then in order of creation.
class Walk {
public:
    explicit Walk(Component::Hook hook) : hook(hook) {}
    const Component::Hook hook;

    // During a run an insertion would shift the entries under the loop's index, so new ones wait
    // in m_new and get their first call in the next run.
    void Add(Component& component) {
        const Entry entry{component.GetType().order, component.Serial(), &component};
        if (m_isRunning)
            m_new.push_back(entry);
        else
            Insert(entry);
    }
    // Finds the entry by order and serial, which therefore must not change while a component is in
    // the walk. One added during this run may still be in m_new.
    void Remove(const Component& component) {
        std::erase_if(m_new, [&](const Entry& entry) { return entry.component == &component; });
        const Entry wanted{component.GetType().order, component.Serial(), nullptr};
        const auto found = std::lower_bound(m_entries.begin(), m_entries.end(), wanted);
        // lower_bound may land on the next larger entry, or on one already emptied in this run.
        if (found == m_entries.end() || found->component != &component) return;
        if (m_isRunning) {
            // Only emptied, since erasing would move the following entries down and the loop would
            // skip one.
            found->component = nullptr;
            m_hasGaps = true;
        } else {
            m_entries.erase(found);
        }
    }
    void Run(void (Component::*callback)()) {
        m_isRunning = true;
        for (size_t i = 0; i < m_entries.size(); ++i) {
            // Read anew at each step, because an earlier callback may have emptied the entry.
            Component* component = m_entries[i].component;
            if (!component) continue;
            try {
                (component->*callback)();
            } catch (const std::exception& error) {
                LogFailure(component, "a step of the frame", error);
            }
        }
        m_isRunning = false;
        if (std::exchange(m_hasGaps, false))
            std::erase_if(m_entries, [](const Entry& entry) { return entry.component == nullptr; });
        for (const Entry& entry : std::exchange(m_new, {})) Insert(entry);
    }

private:
    struct Entry {
        int order;
        uint64_t serial;
        Component* component;
        // Order 0 with serial 90 comes before order 5 with serial 3; serials decide only between
        // equal orders.
        bool operator<(const Entry& other) const {
            return std::tie(order, serial) < std::tie(other.order, other.serial);
        }
    };
    void Insert(const Entry& entry) {
        m_entries.insert(std::lower_bound(m_entries.begin(), m_entries.end(), entry), entry);
    }

    std::vector<Entry> m_entries, m_new;
    bool m_isRunning = false, m_hasGaps = false;
};

Walk g_walks[] = {Walk(Component::kFixedUpdate), Walk(Component::kUpdate), Walk(Component::kLateUpdate)};

struct DueEnd {
    Ref<Object> target;
    double time;  // of the game
};

// Disabling doesn't take a component out, so one that is enabled again before its start stands
// here twice. RunStarts skips what no longer applies.
std::vector<Ref<Component>> g_toStart;
std::vector<DueEnd> g_toDestroy;
// Their memory goes after the frame. At exit it stays: the list of living objects may be gone by then.
std::vector<std::unique_ptr<Object>>& g_dead = *new std::vector<std::unique_ptr<Object>>;
// Keyed by the exact type, not its bases. The plain pointers hold because EndComponent removes
// them before the memory can go.
std::unordered_map<const Type*, std::vector<Component*>> g_byType;
// Drops when an object ends, not when its memory is freed.
int g_objects = 0;
uint64_t g_uiVersion = 1;

// Where a node stands in the written order.
std::vector<int> PlaceInTree(const Node& node) {
    std::vector<int> place;
    for (Ref<Node> at = const_cast<Node*>(&node); at; at = at->Parent()) place.push_back(at->SiblingIndex());
    // Parent() stops below the hidden roots, so this number stands for the root: scene nodes sort
    // before persistent ones.
    place.push_back(node.IsChildOf(Lifecycle::PersistentRoot()) ? 1 : 0);
    // From the top down, the first child of the scene's third node has {0, 2, 0}. It sorts after
    // its parent {0, 2} and before the next node {0, 3}.
    std::reverse(place.begin(), place.end());
    return place;
}

std::vector<Component*> InTreeOrder(std::vector<Component*> components) {
    if (components.size() < 2) return components;
    std::vector<std::pair<std::vector<int>, Component*>> placed;
    for (Component* component : components)
        placed.emplace_back(PlaceInTree(*component->GetNode()), component);
    std::stable_sort(placed.begin(), placed.end(), [](const auto& a, const auto& b) {
        // Components of one node share a place, so their age decides.
        return a.first != b.first ? a.first < b.first : a.second->Serial() < b.second->Serial();
    });
    for (size_t i = 0; i < placed.size(); ++i) components[i] = placed[i].second;
    return components;
}

// Leaves out components in trees that are still detached.
bool IsInScene(const Component& component) {
    const Node& node = *component.GetNode();
    return node.IsChildOf(Lifecycle::SceneRoot()) || node.IsChildOf(Lifecycle::PersistentRoot());
}

}  // namespace

// The predicate must judge by type alone, since the first component of a type answers for all
// others of it.
std::vector<Component*> ComponentsThat(const std::function<bool(Component&)>& match, Inactive inactive) {
    std::vector<Component*> found;
    for (const auto& [type, components] : g_byType) {
        if (components.empty() || !match(*components.front())) continue;  // one type, one answer
        for (Component* component : components)
            if ((inactive == Inactive::Too || component->GetNode()->IsActive()) && IsInScene(*component))
                found.push_back(component);
    }
    // The map has no dependable order, so the result is sorted by the tree.
    return InTreeOrder(std::move(found));
}

std::vector<Component*> ComponentsOf(const Type& wanted, Inactive inactive) {
    return ComponentsThat([&](Component& component) { return component.GetType().Is(wanted); }, inactive);
}

// ---------------------------------------------------------------- making

Node& Lifecycle::SceneRoot() {
    static Node* root = [] {
        Node* node = MakeDetached("");
        // Set by hand, since UpdateActivation is never given a root, and whatever is attached
        // below takes its own state from this flag.
        node->m_isActive = true;
        return node;
    }();
    return *root;
}

Node& Lifecycle::PersistentRoot() {
    static Node* root = [] {
        Node* node = MakeDetached("");
        node->m_isActive = true;
        return node;
    }();
    return *root;
}

Node* Lifecycle::MakeDetached(std::string name) {
    ++g_objects;
    return new Node(std::move(name));
}

Component* Lifecycle::AddDetached(Node& node, const Type& type) {
    if (!type.makeObject) throw Error(type.fullName + " can't be made: it is abstract or no component");
    Object* object = type.makeObject();
    Component* component = dynamic_cast<Component*>(object);
    // Nothing has been counted or registered yet, so deleting the object undoes all.
    if (!component) {
        delete object;
        throw Error(type.fullName + " is no component");
    }
    ++g_objects;
    component->m_node = &node;
    node.m_components.push_back(component);
    g_byType[&component->GetType()].push_back(component);
    return component;
}

void Lifecycle::AddChild(Node& parent, Node& child) { child.Attach(&parent); }
void Lifecycle::SetActiveSelf(Node& node, bool isActive) { node.m_isActiveSelf = isActive; }

// Attached first, because activation is derived from the parent's state.
void Lifecycle::Settle(Node& top, Node& parent) {
    top.Attach(&parent);
    UpdateActivation({&top});
}

void Lifecycle::ActivateChildren(Node& holder, Node& parent) {
    // Emptying the list keeps the holder's destructor from deleting the children. All of them are
    // attached before the first callback, so an OnCreate can already find its siblings.
    const std::vector<Node*> children = std::exchange(holder.m_children, {});
    for (Node* child : children) child->Attach(&parent);
    delete &holder;
    --g_objects;
    UpdateActivation(children);
}

// ---------------------------------------------------------------- activation

void Lifecycle::UpdateActivation(const std::vector<Node*>& tops) {
    // First all flags change and the components are collected, then callbacks run. So callbacks
    // see the whole tree in its new state and can't disturb the traversal.
    std::vector<Ref<Component>> waking, resting;
    const std::function<void(Node&, bool)> visit = [&](Node& node, bool isParentActive) {
        const bool isActive = isParentActive && node.m_isActiveSelf;
        // Nothing below can differ either: switching on a node under an inactive parent ends here.
        if (isActive == node.m_isActive) return;
        node.m_isActive = isActive;
        for (Component* component : node.m_components) (isActive ? waking : resting).push_back(component);
        for (Node* child : node.m_children) visit(*child, isActive);
    };
    // A top without a parent counts as inactive, which keeps detached trees asleep.
    for (Node* top : tops) visit(*top, top->m_parent && top->m_parent->m_isActive);

    for (const Ref<Component>& component : resting) {
        if (!component) continue;
        // Routines end when the node goes inactive; SetEnabled(false) on a component leaves them
        // running.
        Routines::StopAll(*component);
        Disable(*component);
    }
    Wake(waking);
}

void Lifecycle::Wake(const std::vector<Ref<Component>>& components) {
    // Asked again before each callback, as an earlier one may have destroyed the component or
    // switched its node off.
    const auto canWake = [](const Ref<Component>& component) {
        return component && component->m_node->IsActive();
    };
    for (const Ref<Component>& component : components) {
        if (!canWake(component) || component->m_isCreated) continue;
        // Set before the call, so an OnCreate that switches its own node off and on isn't called
        // twice. A component skipped above keeps false and is created at a later activation.
        component->m_isCreated = true;
        Guard(component.Get(), "OnCreate", [&] { component->OnCreate(); });
    }
    // A second pass, so that no OnEnable of this group precedes an OnCreate of it.
    for (const Ref<Component>& component : components)
        if (canWake(component) && component->m_isEnabled) Enable(*component);
}

void Lifecycle::Enable(Component& component) {
    if (component.m_isRunning) return;
    component.m_isRunning = true;
    if (component.Takes(Component::kIsUiComponent)) ++g_uiVersion;
    // A component that has started returns to the walks at once. Any other gets there through
    // RunStarts, so no update comes before its OnStart.
    if (component.m_hasStarted)
        Join(component);
    else
        g_toStart.push_back(&component);
    Guard(&component, "OnEnable", [&] { component.OnEnable(); });
}

void Lifecycle::Disable(Component& component) {
    if (!component.m_isRunning) return;
    component.m_isRunning = false;
    if (component.Takes(Component::kIsUiComponent)) ++g_uiVersion;
    // Does nothing for a component that hasn't joined yet.
    Leave(component);
    Guard(&component, "OnDisable", [&] { component.OnDisable(); });
}

void Lifecycle::Join(Component& component) {
    for (Walk& walk : g_walks)
        if (component.Takes(walk.hook)) walk.Add(component);
}

void Lifecycle::Leave(Component& component) {
    for (Walk& walk : g_walks)
        if (component.Takes(walk.hook)) walk.Remove(component);
}

// ---------------------------------------------------------------- frames

void Lifecycle::RunStarts() {
    // OnStart may make further components; they start in the same call.
    for (int rounds = 0; !g_toStart.empty(); ++rounds) {
        // Rounds 0 to 99 run; after that the queue is kept for the next call, so the frame can go
        // on.
        if (rounds == 100) {
            LogError("OnStart makes new components without end; the rest waits for the next frame");
            return;
        }
        auto starting = std::exchange(g_toStart, {});
        std::stable_sort(starting.begin(), starting.end(), [](const auto& a, const auto& b) {
            // A dead reference has no type to ask and counts as order 0; the loop below skips it.
            // Equal orders keep the order of enabling.
            return (a ? a->GetType().order : 0) < (b ? b->GetType().order : 0);
        });
        for (const Ref<Component>& component : starting) {
            // One disabled meanwhile is dropped here, and Enable queues it again.
            if (!component || !component->m_isRunning || component->m_hasStarted) continue;
            component->m_hasStarted = true;
            // Before OnStart, so that a component which disables itself there is taken out of the
            // walks again. Joining afterwards would leave it in them.
            Join(*component);
            if (component->Takes(Component::kStart))
                Guard(component.Get(), "OnStart", [&] { component->OnStart(); });
        }
    }
}

void Lifecycle::Run(Component::Hook hook, void (Component::*callback)()) {
    for (Walk& walk : g_walks)
        if (walk.hook == hook) walk.Run(callback);
}

void Lifecycle::NotifyAll(Component::Hook hook, const std::function<void(Component&)>& callback) {
    // A snapshot: components created by a callback aren't told, and ones destroyed meanwhile are
    // skipped.
    std::vector<Ref<Component>> listeners;
    for (const auto& [type, components] : g_byType)
        if (type->hooks & hook)
            for (Component* component : components)
                if (component->m_isCreated) listeners.push_back(component);
    std::sort(listeners.begin(), listeners.end(),
              [](const auto& a, const auto& b) { return a->Serial() < b->Serial(); });
    for (const Ref<Component>& component : listeners)
        if (component) Guard(component.Get(), "a callback", [&] { callback(*component); });
}

void Lifecycle::EndFrame() {
    std::vector<DueEnd> due;
    // Due entries leave the list before anything ends, because an OnDestroy may call Destroy,
    // which appends to this same list. Such additions wait for the next EndFrame.
    std::erase_if(g_toDestroy, [&](const DueEnd& end) {
        const bool isDue = end.time <= Clock::Time();
        if (isDue) due.push_back(end);
        return isDue;
    });
    // It may have gone already, with its parent or through a second entry.
    for (const DueEnd& end : due)
        if (end.target) DestroyNow(end.target);
    while (!g_dead.empty()) {
        const auto dead = std::exchange(g_dead, {});  // a destructor may end further objects
    }
}

int Lifecycle::ObjectCount() { return g_objects; }
uint64_t Lifecycle::UiVersion() { return g_uiVersion; }
void Lifecycle::Reordered() { ++g_uiVersion; }

// ---------------------------------------------------------------- ending

void Lifecycle::EndComponent(Component& component) {
    Routines::StopAll(component);
    Disable(component);
    if (component.Takes(Component::kIsUiComponent)) ++g_uiVersion;
    // Without an OnCreate there is no OnDestroy, as for a component whose node never became
    // active.
    if (component.m_isCreated) Guard(&component, "OnDestroy", [&] { component.OnDestroy(); });
    component.m_isCreated = false;
    std::erase(g_byType[&component.GetType()], &component);
    component.Die();
    --g_objects;
}

void Lifecycle::EndAlone(Component& component) {
    Node& owner = *component.m_node;
    EndComponent(component);
    std::erase(owner.m_components, &component);
    // Not deleted at once: the call may come from a method of this very component.
    g_dead.emplace_back(&component);
}

void Lifecycle::EndTree(Node& top) {
    // All of the tree rests before its first part is destroyed.
    const std::function<void(Node&, const std::function<void(Node&)>&)> visit = [&](Node& node,
                                                                                    const auto& act) {
        act(node);
        // By index with the size read anew, since a callback may add children or components and
        // invalidate iterators.
        for (size_t i = 0; i < node.m_children.size(); ++i) visit(*node.m_children[i], act);
    };
    visit(top, [](Node& node) {
        for (size_t i = 0; i < node.m_components.size(); ++i) Disable(*node.m_components[i]);
    });
    visit(top, [](Node& node) {
        for (size_t i = 0; i < node.m_components.size(); ++i)
            if (node.m_components[i]->IsAlive()) EndComponent(*node.m_components[i]);
    });
    visit(top, [](Node& node) {
        node.m_isActive = false;
        node.Die();
        --g_objects;
    });
    // Otherwise the parent's destructor would delete the tree a second time. Only the top goes to
    // g_dead, because its own destructor frees all below.
    top.Detach();
    g_dead.emplace_back(&top);
}

void Lifecycle::DestroyChildren(Node& node) {
    // Children() returns a copy, as each DestroyNow takes a node out of the real list.
    for (const Ref<Node>& child : node.Children())
        if (child) DestroyNow(child);
}

void Destroy(Ref<Object> target, float delaySeconds) {
    // A negative delay counts as 0, which is due at the next EndFrame. Called at 10 s with a delay
    // of 2, it ends in the first EndFrame at 12 s or later.
    if (target) g_toDestroy.push_back({target, Clock::Time() + std::max(delaySeconds, 0.0f)});
}

void DestroyNow(Ref<Object> target) {
    if (const Ref<Node> node = target.As<Node>()) {
        Lifecycle::EndTree(*node);
    } else if (const Ref<Component> component = target.As<Component>()) {
        Lifecycle::EndAlone(*component);
    }
}

}  // namespace torvex
