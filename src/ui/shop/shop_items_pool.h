// Tiles that are made in advance and lent out. One that is given back waits, switched off, under the pool's parent.
#pragma once

#include "engine/object/template.h"

namespace torvex::game {

template <class T>
class ShopItemsPool {
public:
    ShopItemsPool(int count, const std::string& tile, Ref<Node> parent) : m_parent(std::move(parent)) {
        for (int i = 0; i < count; ++i) DestroyObject(InstantiateAs<T>(tile, m_parent));
    }
    // None when all are lent out.
    Ref<T> CreateObject(const Ref<Node>& parent) {
        if (m_pool.empty()) return nullptr;
        const Ref<T> tile = m_pool.back();
        m_pool.pop_back();
        tile->GetNode()->SetParent(parent, KeepTransform::Local);
        tile->GetNode()->SetActive(true);
        return tile;
    }
    void DestroyObject(const Ref<T>& tile) {
        tile->GetNode()->SetActive(false);
        tile->GetNode()->SetParent(m_parent, KeepTransform::Local);
        m_pool.push_back(tile);
    }

private:
    std::vector<Ref<T>> m_pool;
    Ref<Node> m_parent;
};

}  // namespace torvex::game
