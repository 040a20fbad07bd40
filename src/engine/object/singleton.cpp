/*
 * Keeps one list of registered singletons, whatever their class, so that DestroyAll can end them
 * together, and makes the chain of nodes on which persistent ones sit.
 */
#include "engine/object/singleton.h"

namespace torvex {
namespace {

std::vector<Ref<DestroyableSingleton>> g_singletons;  // in the order in which they came

uint32_t Number(const Object& object) { return static_cast<uint32_t>(object.Serial()); }

}  // namespace

void DestroyableSingleton::Register() {
    if (std::find(g_singletons.begin(), g_singletons.end(), Ref(this)) != g_singletons.end()) return;
    Debug::Log(Topic::Singleton, "DestroyableSingletons.Add({0})", GetNode()->Name());
    g_singletons.push_back(this);
}

void DestroyableSingleton::Unregister() { std::erase(g_singletons, Ref(this)); }

void DestroyableSingleton::ReportSecond(const Component& first, const Component& second) {
    Debug::LogError(&second, "Multiple instances of {0}: 0x{1:X8} and 0x{2:X8}", first.GetType().name,
                    Number(first), Number(second));
}

void DestroyableSingleton::DestroyAll() {
    // The list is emptied before the loop, so an Unregister during it works on the new list and
    // can't disturb the iteration.
    for (const Ref<DestroyableSingleton>& singleton : std::exchange(g_singletons, {})) {
        if (!singleton) continue;
        Debug::Log(Topic::Singleton, "Destroying: {0}:{1}", singleton->GetNode()->Name(), Number(*singleton));
        torvex::Destroy(singleton->GetNode());
    }
}

Ref<Node> GetPathObject(const std::string& path) {
    Ref<Node> node;
    // For "/Persist/Debug Panel" the first round looks up "/Persist" (from 1, end 8), the second
    // the whole path (from 9, end npos), which ends the loop.
    for (size_t end = 0; end != path.npos;) {
        const size_t from = end + 1;
        end = path.find('/', from);
        const Ref<Node> parent = node;
        node = Node::FindFromRoot(path.substr(0, end));
        if (!node) {
            node = Node::Make(path.substr(from, end - from), parent);
            Debug::Log(Topic::Singleton, "CreateObject: {0}:{1}", node->Name(), Number(*node));
        }
        // Only the top level is marked; the others hang below it.
        if (!parent) node->KeepAcrossScenes();
    }
    return node;
}

}  // namespace torvex
