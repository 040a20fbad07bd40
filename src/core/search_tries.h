// Finds many words or phrases in one pass over a text: tries whose nodes know where to go on after a mismatch
// (Aho-Corasick). Add everything, then Build, then Find.
#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace torvex {

template <class Key>
class Trie {
public:
    struct Node {
        Node* parent = nullptr;      // none for the root
        const Node* fail = nullptr;  // the longest other beginning that the path so far ends with
        bool isEnd = false;          // of something that was added
        std::map<Key, std::unique_ptr<Node>> children;

        const Node* Child(const Key& key) const {
            const auto found = children.find(key);
            return found == children.end() ? nullptr : found->second.get();
        }
    };

    template <class Keys>
    void Add(const Keys& keys) {
        Node* node = m_root.get();
        for (const Key& key : keys) {
            std::unique_ptr<Node>& child = node->children[key];
            if (!child) child = std::make_unique<Node>(Node{.parent = node});
            node = child.get();
        }
        node->isEnd = true;
    }

    void Build() {
        m_root->fail = m_root.get();
        std::deque<Node*> waiting{m_root.get()};
        while (!waiting.empty()) {
            Node* const node = waiting.front();
            waiting.pop_front();
            for (auto& [key, child] : node->children) {
                child->fail = node == m_root.get() ? node : Next(node->fail, key);
                waiting.push_back(child.get());
            }
        }
    }

protected:
    const Node* Next(const Node* from, const Key& key) const {
        while (from != m_root.get() && !from->Child(key)) from = from->fail;
        const Node* const child = from->Child(key);
        return child ? child : m_root.get();
    }
    // Calls visit for everything that ends at a node, the longest first.
    template <class Visit>
    void ForEachEnd(const Node* at, Visit&& visit) const {
        for (; at != m_root.get(); at = at->fail)
            if (at->isEnd) visit(at);
    }

    std::unique_ptr<Node> m_root = std::make_unique<Node>();  // the nodes point to it, also after a move
};

// Sequences of characters, found anywhere: inside words and across them.
class CharTrie : public Trie<char32_t> {
public:
    // The positions of the words that hold what was found.
    std::vector<int> Find(const std::vector<std::u32string>& words) const;
};

// Phrases of whole words.
class StringTrie : public Trie<std::u32string> {
public:
    std::vector<int> Find(const std::vector<std::u32string>& words) const;  // each position once
};

}  // namespace torvex
