/*
 * Keeps as many clones of one template as there are entries, and destroys them along with their
 * container.
 */
#include "engine/uikit/lists/instance_container.h"

#include "engine/object/clone.h"

namespace torvex {

DESCRIBE(InstanceContainerBase, Component) { FIELDS(m_contentContainer, m_itemTemplate); }

void InstanceContainerBase::Resize(size_t count) {
    if (!m_itemTemplate) return;
    m_itemTemplate->SetActive(false);
    while (m_instantiatedItems.size() < count) {
        const Ref<Node> item = Clone(*m_itemTemplate, m_contentContainer ? m_contentContainer : GetNode());
        item->SetName(Format("{0} - Item {1}", GetNode()->Name(), m_instantiatedItems.size()));
        m_instantiatedItems.push_back(item);
    }
    // Items go from the end, so those that stay keep their index and their name.
    for (; m_instantiatedItems.size() > count; m_instantiatedItems.pop_back())
        DestroyNow(m_instantiatedItems.back());
}

void InstanceContainerBase::OnDestroy() {
    // The list is emptied first, so nothing called meanwhile finds items that are on their way
    // out.
    for (const Ref<Node>& item : std::exchange(m_instantiatedItems, {})) Destroy(item);
}

}  // namespace torvex
