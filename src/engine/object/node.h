// A node of the scene graph: a name, a transform, children, and components that give it behaviour.
#pragma once

#include "engine/object/object.h"

namespace torvex {

class Component;

enum class Inactive : uint8_t { Skip, Too };
enum class KeepTransform : uint8_t { World, Local };

class Node : public Object {
public:
    // Under the parent, or at the root of the scene. Ready at once: it holds nothing yet that could be notified.
    static Ref<Node> Make(std::string name, Ref<Node> parent = nullptr);

    const Type& GetType() const override { return StaticType(); }
    static const Type& StaticType();
    std::string Path() const override;  // "/Race/Car 3/Body"

    const std::string& Name() const { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }
    const std::string& Tag() const { return m_tag; }
    void SetTag(std::string tag) { m_tag = std::move(tag); }
    int Layer() const { return m_layer; }
    void SetLayer(int layer);

    // ---- activation
    bool IsActiveSelf() const { return m_isActiveSelf; }
    bool IsActive() const { return m_isActive; }  // with all its parents
    void SetActive(bool isActive);

    // ---- the tree
    Ref<Node> Parent() const;  // none at the root
    void SetParent(Ref<Node> parent, KeepTransform keep = KeepTransform::World);
    int ChildCount() const { return static_cast<int>(m_children.size()); }
    Ref<Node> Child(int index) const;
    std::vector<Ref<Node>> Children() const;  // a copy, safe while the tree changes
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    bool IsChildOf(const Node& other) const;  // also of itself
    // Moves the node with its children under the root that stays when scenes change.
    void KeepAcrossScenes();

    // ---- the place; angles in degrees
    const Vector3& LocalPosition() const { return m_position; }
    const Quaternion& LocalRotation() const { return m_rotation; }
    const Vector3& LocalScale() const { return m_scale; }
    void SetLocalPosition(const Vector3& position);
    void SetLocalRotation(const Quaternion& rotation);
    void SetLocalScale(const Vector3& scale);
    void SetLocalPose(const Pose& pose);

    Vector3 Position() const { return Vector3(WorldMatrix()[3]); }
    const Quaternion& Rotation() const;
    Vector3 Scale() const;  // along the node's own axes
    Pose WorldPose() const { return {Position(), Rotation()}; }
    void SetPosition(const Vector3& position);
    void SetRotation(const Quaternion& rotation);
    void SetWorldPose(const Pose& pose);
    const Matrix4& WorldMatrix() const;

    Vector3 Right() const { return Rotation() * kRight; }
    Vector3 Up() const { return Rotation() * kUp; }
    Vector3 Forward() const { return Rotation() * kForward; }
    Vector3 ToWorld(const Vector3& localPoint) const {
        return Vector3(WorldMatrix() * Vector4(localPoint, 1));
    }
    Vector3 ToLocal(const Vector3& worldPoint) const {
        return Vector3(glm::inverse(WorldMatrix()) * Vector4(worldPoint, 1));
    }

    // Grows when the node or a parent moves, or its layer changes. Each reader keeps the number that it last saw.
    uint64_t TransformVersion() const;
    static uint64_t Moves();  // the same for all nodes together

    // ---- components
    template <class T>
    Ref<T> Add() {
        return static_cast<T*>(AddComponent(T::StaticType()).Get());
    }
    Ref<Component> AddComponent(const Type& type);
    const std::vector<Component*>& Components() const { return m_components; }

    template <class T>
    Ref<T> Find() const;
    template <class T>
    std::vector<Ref<T>> FindAll() const;
    template <class T>
    Ref<T> FindInParents(Inactive inactive = Inactive::Skip) const;  // begins with this node
    template <class T>
    Ref<T> FindInChildren(Inactive inactive = Inactive::Skip) const;
    template <class T>
    std::vector<Ref<T>> FindAllInChildren(Inactive inactive = Inactive::Skip) const;

    // "Frame/Fill" below this node, ".." for the parent, "/Persist/Debug Panel" from the root. Inactive ones too.
    Ref<Node> FindNode(std::string_view path) const;
    static Ref<Node> FindFromRoot(std::string_view path);

    // Calls a registered operation on each component that has it. False when none has.
    bool Send(std::string_view operation, const Value& argument = {}) const;

    ~Node() override;

private:
    friend class Lifecycle;
    explicit Node(std::string name);

    void Attach(Node* parent);
    void Detach();
    void Moved();
    template <class Visit>
    bool Walk(Inactive inactive, const Visit& visit) const;  // depth first; stops when visit answers true

    std::string m_name, m_tag;
    int m_layer = 0;
    bool m_isActiveSelf = true, m_isActive = false;
    Node* m_parent = nullptr;
    std::vector<Node*> m_children;
    std::vector<Component*> m_components;

    Vector3 m_position{0}, m_scale{1};
    Quaternion m_rotation{1, 0, 0, 0};
    uint64_t m_moves = 1;  // of this node alone

    // What the last look found, and how many moves of all nodes there had been.
    mutable uint64_t m_seenVersion = 0, m_seenMoves = 0;
    mutable uint64_t m_cachedVersion = 0;  // of matrix and rotation
    mutable Matrix4 m_cachedMatrix{1};
    mutable Quaternion m_cachedRotation{1, 0, 0, 0};
};

// Takes effect at the end of the frame: until then the object lives and can be used.
void Destroy(Ref<Object> nodeOrComponent, float delaySeconds = 0);
// Inside the call. The memory is freed after the frame, so that a caller further up the stack is safe.
void DestroyNow(Ref<Object> nodeOrComponent);

// All components of a type in the scene, depth first as written. T may be an interface.
template <class T>
std::vector<Ref<T>> All(Inactive inactive = Inactive::Skip);
template <class T>
Ref<T> First(Inactive inactive = Inactive::Skip) {
    const auto all = All<T>(inactive);
    return all.empty() ? nullptr : all.front();
}

}  // namespace torvex

#include "engine/object/component.h"
