// A fixed number of objects, made before a race and lent out during it, so that none is made while cars drive.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class IPoolable {
public:
    virtual ~IPoolable() = default;
    virtual void OnAllocate() = 0;  // each time that the pool hands it out
};

template <class T>
class Pool {
public:
    using Item = std::conditional_t<std::is_base_of_v<Object, T>, Ref<T>, Shared<T>>;

    // Instances of a template, below a node of their own.
    void Preallocate(int size, const std::string& templateName, const std::string& poolId,
                     const Vector3& position, const Quaternion& rotation = Quaternion(1, 0, 0, 0)) {
        if (!Reserve(size, poolId)) return;
        const Shared<Template> source = Resources::Load<Template>(templateName);
        if (!source) return Error("Cannot load resource {0}", templateName);
        Container = Node::Make(Format("{0}_Container", templateName));
        for (int i = 0; i < size; ++i) {
            const Ref<Node> node = Instantiate(*source, Container);
            const Ref<T> item = node ? node->Find<T>() : nullptr;
            if (!item) return Error("Failed to instantiate prefab {0}", templateName);
            node->SetWorldPose({position, rotation});
            FreePool.push_back(item);
        }
    }
    // Plain records.
    void Preallocate(int size, const std::string& poolId) {
        if (!Reserve(size, poolId)) return;
        for (int i = 0; i < size; ++i) FreePool.push_back(Make<T>());
    }

    // None when all are in use.
    Item Alloc() {
        if (FreePool.empty()) {
            Debug::LogWarning(Topic::Pool, "[{0}] The {1} pool has run out! Returning null", PoolId,
                              T::StaticType().name);
            return nullptr;
        }
        const Item item = FreePool.back();
        FreePool.pop_back();
        InUsePool.push_back(item);
        item->OnAllocate();
        return item;
    }
    void Free(const Item& item) {
        if (!item) return Error("Cannot return a null object to the {0} pool", T::StaticType().name);
        const auto place = std::find(InUsePool.begin(), InUsePool.end(), item);
        if (place == InUsePool.end()) return Error("Couldn't find the object to remove in the pool");
        InUsePool.erase(place);
        FreePool.push_back(item);
    }

    size_t FreeCount() const { return FreePool.size(); }
    size_t InUseCount() const { return InUsePool.size(); }

    Ref<Node> Container;  // of instances

private:
    bool Reserve(int size, const std::string& poolId) {
        if (FreePool.capacity() > 0) {
            Error("The {0} pool has already been preallocated", T::StaticType().name);
            return false;
        }
        PoolId = poolId;
        FreePool.reserve(static_cast<size_t>(size));
        InUsePool.reserve(static_cast<size_t>(size));
        return true;
    }
    template <class... A>
    void Error(std::string_view text, const A&... values) const {
        Debug::LogError(Topic::Pool, "[{0}] {1}", PoolId, Format(text, values...));
    }

    std::string PoolId;
    std::vector<Item> FreePool;   // the last one goes first
    std::vector<Item> InUsePool;  // in the order in which they went
};

}  // namespace torvex::game
