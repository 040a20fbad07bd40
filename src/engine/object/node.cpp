/*
 * Keeps the tree of nodes and derives world transforms from local ones. Each local change or new
 * parent stamps the node from one global counter; TransformVersion takes the newest stamp on the
 * way up, and WorldMatrix calculates again only when that differs from its cached version. So
 * whatever changes a transform must call Moved. Creation, activity and order among siblings are
 * passed on to Lifecycle, whose two hidden roots stand above all attached nodes.
 */
#include "engine/object/node.h"

#include <glm/gtc/matrix_transform.hpp>

#include "core/log.h"
#include "engine/object/lifecycle.h"

namespace torvex {
namespace {

uint64_t g_moves = 0;  // of all nodes together

}  // namespace

const Type& Node::StaticType() {
    static const Type type{.name = "Node", .fullName = "torvex::Node", .base = &Object::StaticType()};
    return type;
}
const Type& Component::StaticType() {
    static const Type type{
        .name = "Component", .fullName = "torvex::Component", .base = &Object::StaticType()};
    return type;
}

Node::Node(std::string name) : m_name(std::move(name)) {}

// A node owns its components and children, so whatever is freed separately has to leave these
// lists first.
Node::~Node() {
    for (Component* component : m_components) delete component;
    for (Node* child : m_children) delete child;
}
Component::~Component() = default;

Ref<Node> Node::Make(std::string name, Ref<Node> parent) {
    Node* node = Lifecycle::MakeDetached(std::move(name));
    Lifecycle::Settle(*node, parent ? *parent : Lifecycle::SceneRoot());
    return node;
}

// The hidden root is left out: a Wheel under a top-level Car gives "/Car/Wheel". A node without a
// parent gives its bare name.
std::string Node::Path() const {
    return m_parent ? (m_parent->m_parent ? m_parent->Path() : "") + "/" + m_name : m_name;
}
std::string Component::Path() const { return (m_node ? m_node->Path() : "") + " (" + GetType().name + ")"; }

void Node::SetLayer(int layer) {
    if (layer < 0 || layer > 31) throw RangeError("layer " + std::to_string(layer) + " of 32");
    m_layer = layer;
    // Counts as a move, so whoever compares TransformVersion notices the new layer too.
    Moved();
}

void Node::SetActive(bool isActive) {
    if (m_isActiveSelf == isActive) return;
    m_isActiveSelf = isActive;
    // A detached node only stores the flag; it takes effect when the tree is settled.
    if (m_parent) Lifecycle::UpdateActivation({this});
}

void Component::SetEnabled(bool isEnabled) {
    if (m_isEnabled == isEnabled) return;
    m_isEnabled = isEnabled;
    if (!isEnabled)
        Lifecycle::Disable(*this);
    else if (m_isCreated && m_node->IsActive())
        Lifecycle::Enable(*this);
}

Ref<Component> Node::AddComponent(const Type& type) {
    const Ref<Component> component = Lifecycle::AddDetached(*this, type);
    // On an inactive node the component waits, without OnCreate, for the activation.
    if (m_isActive) Lifecycle::Wake({component});
    return component;
}

// ---------------------------------------------------------------- the tree

Ref<Node> Node::Parent() const { return m_parent && m_parent->m_parent ? m_parent : nullptr; }

Ref<Node> Node::Child(int index) const {
    if (index < 0 || index >= ChildCount()) ThrowOutside("Node::Child", index, m_children.size());
    return m_children[static_cast<size_t>(index)];
}

std::vector<Ref<Node>> Node::Children() const { return {m_children.begin(), m_children.end()}; }

int Node::SiblingIndex() const {
    if (!m_parent) return 0;
    const auto& siblings = m_parent->m_children;
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void Node::SetSiblingIndex(int index) {
    if (!m_parent) return;
    auto& siblings = m_parent->m_children;
    siblings.erase(std::find(siblings.begin(), siblings.end(), this));
    // The limit is the size without this node, so a large index means last. Moving A to 2 in A B C
    // D gives B C A D.
    siblings.insert(siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size())), this);
    Lifecycle::Reordered();
}

// A node counts as a child of itself, which SetParent relies on to refuse a node as its own
// parent.
bool Node::IsChildOf(const Node& other) const {
    for (const Node* node = this; node; node = node->m_parent)
        if (node == &other) return true;
    return false;
}

// Doesn't leave a former parent; callers detach first. Moved is needed even if the local values
// stay, because the new parent's stamps may be older than the cached version.
void Node::Attach(Node* parent) {
    m_parent = parent;
    parent->m_children.push_back(this);
    Moved();
}

void Node::Detach() {
    if (m_parent) std::erase(m_parent->m_children, this);
    m_parent = nullptr;
}

void Node::SetParent(Ref<Node> parent, KeepTransform keep) {
    Node& target = parent ? *parent : Lifecycle::SceneRoot();
    if (target.IsChildOf(*this)) throw Error(Path() + " can't become a child of itself");
    // Read before detaching, as it depends on the old parent.
    const Pose pose = WorldPose();
    Detach();
    Attach(&target);
    Lifecycle::Reordered();
    // Restores position and rotation only. The local scale stays, so the size may change under a
    // parent of another scale.
    if (keep == KeepTransform::World) SetWorldPose(pose);
    // Only when the effective state differs, as when an active node moves under an inactive one.
    if (m_isActive != (target.m_isActive && m_isActiveSelf)) Lifecycle::UpdateActivation({this});
    for (const Ref<Component>& component : FindAllInChildren<Component>(Inactive::Too))
        if (component && component->Takes(Component::kParentChanged) && component->m_isCreated)
            Guard(component.Get(), "OnParentChanged", [&] { component->OnParentChanged(); });
}

void Node::KeepAcrossScenes() {
    if (IsChildOf(Lifecycle::PersistentRoot())) return;
    const Pose pose = WorldPose();
    Detach();
    Attach(&Lifecycle::PersistentRoot());
    Lifecycle::Reordered();
    SetWorldPose(pose);
}

// ---------------------------------------------------------------- the place

void Node::Moved() { m_moves = ++g_moves; }

uint64_t Node::Moves() { return g_moves; }

uint64_t Node::TransformVersion() const {
    if (m_seenMoves != g_moves) {
        // A node stamped 5 under a parent stamped 7 has version 7; when the parent moves and gets
        // 9, so does the child, without being touched.
        m_seenVersion = m_parent ? std::max(m_moves, m_parent->TransformVersion()) : m_moves;
        // Until something moves anywhere, later calls return the stored answer without climbing
        // the tree.
        m_seenMoves = g_moves;
    }
    return m_seenVersion;
}

void Node::SetLocalPosition(const Vector3& position) {
    m_position = position;
    Moved();
}
void Node::SetLocalRotation(const Quaternion& rotation) {
    m_rotation = rotation;
    Moved();
}
void Node::SetLocalScale(const Vector3& scale) {
    m_scale = scale;
    Moved();
}
void Node::SetLocalPose(const Pose& pose) {
    m_position = pose.position;
    m_rotation = pose.rotation;
    Moved();
}

const Matrix4& Node::WorldMatrix() const {
    const uint64_t version = TransformVersion();
    if (m_cachedVersion == version) return m_cachedMatrix;
    // Scale applies first, then rotation, then translation: at x = 5 with scale 2 and no rotation,
    // the local point x = 1 lands on 7.
    const Matrix4 local =
        glm::scale(glm::translate(Matrix4(1), m_position) * glm::mat4_cast(m_rotation), m_scale);
    m_cachedMatrix = m_parent ? m_parent->WorldMatrix() * local : local;
    m_cachedRotation = m_parent ? m_parent->Rotation() * m_rotation : m_rotation;
    m_cachedVersion = version;
    return m_cachedMatrix;
}

const Quaternion& Node::Rotation() const {
    // Called for its effect: it brings the cached rotation up to date.
    WorldMatrix();
    return m_cachedRotation;
}

Vector3 Node::Scale() const {
    Vector3 scale = m_scale;
    // Multiplied axis by axis, without regard to rotations in between: 2 under 3 gives 6.
    for (const Node* node = m_parent; node; node = node->m_parent) scale *= node->m_scale;
    return scale;
}

void Node::SetPosition(const Vector3& position) {
    SetLocalPosition(m_parent ? m_parent->ToLocal(position) : position);
}
void Node::SetRotation(const Quaternion& rotation) {
    // The world rotation is parent times local, so the parent's is undone from the left. The
    // conjugate is the inverse only for unit quaternions. Under a parent turned by 90 degrees, 120
    // about the same axis becomes 30.
    SetLocalRotation(m_parent ? glm::conjugate(m_parent->Rotation()) * rotation : rotation);
}
void Node::SetWorldPose(const Pose& pose) {
    SetPosition(pose.position);
    SetRotation(pose.rotation);
}

// ---------------------------------------------------------------- look-ups

Ref<Node> Node::FindNode(std::string_view path) const {
    // An empty path gives this node itself. Among children of the same name the first wins, and
    // ".." above the root ends in null.
    if (path.starts_with('/')) return FindFromRoot(path);
    const Node* node = this;
    while (!path.empty() && node) {
        const size_t slash = std::min(path.find('/'), path.size());
        const std::string_view name = path.substr(0, slash);
        // "Body/Wheel" leaves "Wheel"; the last name has no slash, so the cut is limited to what
        // remains.
        path.remove_prefix(std::min(slash + 1, path.size()));
        if (name == ".") continue;
        if (name == "..") {
            node = node->m_parent;
            continue;
        }
        const auto& children = node->m_children;
        const auto found = std::find_if(children.begin(), children.end(),
                                        [&](const Node* child) { return child->m_name == name; });
        node = found == children.end() ? nullptr : *found;
    }
    return const_cast<Node*>(node);
}

// Leading slashes must go, or FindNode would call back here without end. The scene is searched
// before the persistent nodes.
Ref<Node> Node::FindFromRoot(std::string_view path) {
    while (path.starts_with('/')) path.remove_prefix(1);
    const Ref<Node> found = Lifecycle::SceneRoot().FindNode(path);
    return found ? found : Lifecycle::PersistentRoot().FindNode(path);
}

bool Node::Send(std::string_view name, const Value& argument) const {
    bool wasHeard = false;
    for (const Ref<Component>& component : FindAll<Component>()) {
        if (!component) continue;
        // The address of the complete object; FindOperation gets a pointer to it and may change it
        // before the call.
        void* owner = dynamic_cast<void*>(component.Get());
        const Operation* operation = component->GetType().FindOperation(name, &owner);
        if (!operation) continue;
        // Set before the call, so a handler that fails still counts as having heard.
        wasHeard = true;
        Guard(component.Get(), "a message", [&] { operation->call(owner, argument); });
    }
    return wasHeard;
}

}  // namespace torvex
