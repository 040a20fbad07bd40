// A cache of fixed capacity that evicts the least recently used value. Storing and reading with [] count as use.
#pragma once

#include <list>

#include "core/signal.h"

namespace torvex {

template <class K, class V>
class LruCache {
public:
    using Pair = std::pair<K, V>;

    explicit LruCache(int capacity) : m_capacity(capacity) {
        if (capacity < 1) throw RangeError("a cache holds at least one entry");
    }

    // The entry becomes the newest. Throws RangeError for a key that isn't held.
    V& operator[](const K& key) {
        const auto found = m_dict.find(key);
        if (found == m_dict.end()) throw RangeError("the cache doesn't hold this key");
        MoveToFront(found->second);
        return found->second->second;
    }
    void Add(const K& key, V value) {
        if (ContainsKey(key))
            (*this)[key] = std::move(value);
        else
            DoAdd(key, std::move(value));
    }
    bool Remove(const K& key) {
        const auto found = m_dict.find(key);
        if (found == m_dict.end()) return false;
        m_list.erase(found->second);
        m_dict.erase(found);
        return true;
    }
    bool Remove(const Pair& pair) { return Contains(pair) && Remove(pair.first); }
    void Clear() {
        m_list.clear();
        m_dict.clear();
    }

    // ---- these leave the order as it is
    std::optional<V> TryGetValue(const K& key) const {
        const auto found = m_dict.find(key);
        return found == m_dict.end() ? std::nullopt : std::optional(found->second->second);
    }
    bool ContainsKey(const K& key) const { return m_dict.contains(key); }
    bool Contains(const Pair& pair) const { return TryGetValue(pair.first) == pair.second; }
    int Count() const { return static_cast<int>(m_list.size()); }
    int Capacity() const { return m_capacity; }
    auto begin() const { return m_list.begin(); }  // the newest first
    auto end() const { return m_list.end(); }

    // ---- of a cache that isn't empty
    const K& OldestKey() const { return m_list.back().first; }
    const V& OldestValue() const { return m_list.back().second; }
    const K& NewestKey() const { return m_list.front().first; }
    const V& NewestValue() const { return m_list.front().second; }

    Signal<const K&, const V&> Evicted;  // while the entry is still held

private:
    using Place = typename std::list<Pair>::iterator;

    void MoveToFront(Place place) { m_list.splice(m_list.begin(), m_list, place); }
    void DoAdd(const K& key, V value) {
        if (Count() == m_capacity) Evicted(OldestKey(), OldestValue());
        if (Count() == m_capacity) {  // unless a listener made room
            m_dict.erase(OldestKey());
            m_list.back() = {key, std::move(value)};
            MoveToFront(std::prev(m_list.end()));
        } else {
            m_list.emplace_front(key, std::move(value));
        }
        m_dict[key] = m_list.begin();
    }

    std::list<Pair> m_list;
    std::unordered_map<K, Place> m_dict;
    int m_capacity;
};

}  // namespace torvex
