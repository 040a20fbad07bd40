#include "core/search_tries.h"

#include <algorithm>

namespace torvex {

std::vector<int> CharTrie::Find(const std::vector<std::u32string>& words) const {
    std::vector<int> found, pending;  // pending: words that the match under way may have begun in
    const Node* node = m_root.get();
    for (int index = 0; index < std::ssize(words); ++index) {
        pending.push_back(index);
        for (const char32_t character : words[static_cast<size_t>(index)]) {
            const bool goesOn = node != m_root.get() && node->Child(character);
            if (!goesOn && pending.size() > 1) pending.erase(pending.begin(), pending.end() - 1);
            node = Next(node, character);
            ForEachEnd(node, [&](const Node*) {
                found.insert(found.end(), pending.begin(), pending.end());
                pending.clear();
            });
        }
    }
    return found;
}

std::vector<int> StringTrie::Find(const std::vector<std::u32string>& words) const {
    std::vector<int> found;
    const Node* node = m_root.get();
    for (int index = 0; index < std::ssize(words); ++index) {
        node = Next(node, words[static_cast<size_t>(index)]);
        ForEachEnd(node, [&](const Node* end) {
            const auto firstNew = std::ssize(found);
            int position = index;
            for (const Node* at = end; at->parent; at = at->parent, --position)
                if (std::ranges::find(found, position) == found.end())
                    found.insert(found.begin() + firstNew, position);
        });
    }
    return found;
}

}  // namespace torvex
