// Creates, updates and destroys objects. For the main loop, scenes and templates; game code uses Node, Component
// and Destroy.
#pragma once

#include "engine/object/component.h"

namespace torvex {

class Lifecycle {
public:
    static Node& SceneRoot();       // holds what the scene holds
    static Node& PersistentRoot();  // holds what stays when scenes change

    // Builds a node that sleeps until Settle: nothing in it is notified.
    static Node* MakeDetached(std::string name);
    static Component* AddDetached(Node& node, const Type& type);
    static void AddChild(Node& parent, Node& child);  // of a sleeping tree
    static void SetActiveSelf(Node& node, bool isActive);
    // Puts a sleeping tree into the scene: OnCreate for all, then OnEnable for all, parents first.
    static void Settle(Node& top, Node& parent);
    // The same for all children of a sleeping node at once; the node itself is freed.
    static void ActivateChildren(Node& holder, Node& parent);

    static void RunStarts();
    static void Run(Component::Hook hook,
                    void (Component::*callback)());  // fixed update, update, late update
    // Tells every created component that takes the callback, also disabled ones.
    static void NotifyAll(Component::Hook hook, const std::function<void(Component&)>& callback);
    static void EndFrame();  // destroys what is due and frees memory

    // Grows when a part of the UI starts or stops, and when nodes change their parent or their place among others.
    static uint64_t UiVersion();

    static void DestroyChildren(Node& node);
    static int ObjectCount();  // nodes and components that live

private:
    friend class Node;
    friend class Component;
    friend void DestroyNow(Ref<Object> target);
    friend std::vector<Component*> ComponentsThat(const std::function<bool(Component&)>& match,
                                                  Inactive inactive);
    friend std::vector<Component*> ComponentsOf(const Type& type, Inactive inactive);

    static void Reordered();
    static void UpdateActivation(const std::vector<Node*>& tops);
    static void Wake(const std::vector<Ref<Component>>& components);
    static void Enable(Component& component);
    static void Disable(Component& component);
    static void Join(Component& component);  // the walks of each frame
    static void Leave(Component& component);
    static void EndTree(Node& top);
    static void EndComponent(Component& component);
    static void EndAlone(Component& component);  // its node stays
};

}  // namespace torvex
