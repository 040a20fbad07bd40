// One item for each entry, without scrolling: swatches, round marks, store tiles. A layout group on the container
// places them.
#pragma once

#include "engine/object/component.h"

namespace torvex {

// What DESCRIBE names as the base of a container.
class InstanceContainerBase : public Component {
    REGISTERED(InstanceContainerBase)
public:
    void OnDestroy() override;

protected:
    void Resize(size_t count);

    Ref<Node> m_contentContainer;  // the items' parent
    Ref<Node> m_itemTemplate;
    std::vector<Ref<Node>> m_instantiatedItems;
};

template <class Item>
class InstanceContainer : public InstanceContainerBase {
protected:
    // Keeps the items that exist, adds or destroys the difference and fills them all.
    template <class Entries>
    void RefreshItems(const Entries& data) {
        Resize(static_cast<size_t>(std::end(data) - std::begin(data)));
        for (size_t i = 0; i < m_instantiatedItems.size(); ++i)
            OnItemInstantiated(m_instantiatedItems[i]->template Find<Item>(), static_cast<int>(i));
    }
    virtual void OnItemInstantiated(const Ref<Item>& item, int index) = 0;
};

}  // namespace torvex
