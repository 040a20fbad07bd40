// Insertion-ordered sets, serialisable dictionaries, and helpers for both.
#pragma once

#include "core/registry.h"
#include "core/sort.h"
#include "core/type_names.h"

namespace torvex {

// Each item once, in the order in which they were added.
template <class T>
class OrderedSet {
public:
    OrderedSet() = default;
    OrderedSet(std::initializer_list<T> items) {
        for (const T& item : items) Add(item);
    }

    int Count() const { return static_cast<int>(m_items.size()); }
    bool Contains(const T& item) const { return m_known.contains(item); }
    bool Add(const T& item) {  // false when it was there
        if (!m_known.insert(item).second) return false;
        m_items.push_back(item);
        return true;
    }
    bool Remove(const T& item) {
        if (m_known.erase(item) == 0) return false;
        m_items.erase(std::find(m_items.begin(), m_items.end(), item));
        return true;
    }
    void Clear() { *this = {}; }

    // The first one, which leaves the set. Throws RangeError without any.
    T TakeOne() {
        if (m_items.empty())
            throw RangeError("Trying to take an item from an empty HashSet " + TypeUtils::Name<T>(true));
        const T item = m_items.front();
        Remove(item);
        return item;
    }
    const std::vector<T>& ToList() const { return m_items; }
    std::vector<T> ToSortedList() const {
        std::vector<T> items = m_items;
        Sort(items);
        return items;
    }

    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

private:
    std::vector<T> m_items;
    std::unordered_set<T> m_known;
};

// The first entry, or an empty one of an empty dictionary.
template <class K, class V>
std::pair<K, V> FirstItem(const OrderedMap<K, V>& dictionary) {
    return dictionary.IsEmpty() ? std::pair<K, V>() : *dictionary.begin();
}
// The same value for each key. Other keys stay as they are.
template <class K, class V>
void Initialise(OrderedMap<K, V>& dictionary, const std::vector<std::type_identity_t<K>>& keys,
                const V& value = {}) {
    for (const K& key : keys) dictionary.Set(key, value);
}

// A dictionary in a file of the game's content: a list of keys beside one of values, which keeps the order and takes
// keys of any kind.
template <class K, class V>
class SerializableDictionary : public OrderedMap<K, V> {
public:
    using OrderedMap<K, V>::OrderedMap;
    static const Type& StaticType() {
        static const Type type = [] {
            Type made = MakeType<Self, Plain>();
            Describer<Self> d{made};
            FIELDS(m_keys, m_values, m_serialized_count);
            return made;
        }();
        return type;
    }

    void BeforeWriting() {
        m_keys.clear();
        m_values.clear();
        for (const auto& [key, value] : *this) {
            m_keys.push_back(key);
            m_values.push_back(value);
        }
        m_serialized_count = this->Count();
    }
    // Throws ContentError when the lists don't fit each other.
    void AfterReading() {
        this->Clear();
        const auto count = static_cast<size_t>(std::max(m_serialized_count, 0));
        if (count > std::min(m_keys.size(), m_values.size()))
            throw ContentError("a dictionary of " + std::to_string(count) + " entries has " +
                               std::to_string(m_keys.size()) + " keys and " +
                               std::to_string(m_values.size()) + " values");
        for (size_t i = 0; i < count; ++i)
            if (!this->Add(m_keys[i], m_values[i]))
                throw ContentError("a key stands twice in a dictionary, the second time as number " +
                                   std::to_string(i + 1));
        m_keys.clear();
        m_values.clear();
    }

private:
    using Self = SerializableDictionary;
    std::vector<K> m_keys;
    std::vector<V> m_values;
    int32_t m_serialized_count = 0;
};
using StringIntDictionary = SerializableDictionary<std::string, int32_t>;
using IntShortDictionary = SerializableDictionary<int32_t, int32_t>;

}  // namespace torvex
