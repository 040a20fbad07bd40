// Reference-counted records, lists and dictionaries. A copy shares its target and compares by identity; Clone()
// copies. Each may be null: loops then run zero times, and access throws with the type's name.
#pragma once

#include <atomic>

#include "core/error.h"
#include "core/prelude.h"

namespace torvex {

struct Type;

// Base of what travels between backend, game and files. It counts its owners.
class Record {
public:
    Record() = default;
    Record(const Record&) {}
    // The target keeps its own count: the Shared that point at it stay its owners, whatever is
    // assigned into it.
    Record& operator=(const Record&) { return *this; }
    // Shared deletes through a Record pointer, so derived parts are destroyed only because this is
    // virtual.
    virtual ~Record() = default;

    virtual const Type& GetType() const { return StaticType(); }
    static const Type& StaticType();

    virtual void BeforeWriting() {}
    virtual void AfterReading() {}

private:
    template <class>
    friend class Shared;
    mutable std::atomic<uint32_t> m_owners{0};  // a copy starts without any
};

[[noreturn]] void ThrowNone(std::string_view type);
[[noreturn]] void ThrowOutside(std::string_view type, int64_t index, size_t size);

template <class T>
class Shared {
public:
    Shared() = default;
    Shared(std::nullptr_t) {}
    // The count lives in the record, so a raw pointer that already has owners may be wrapped again
    // and joins them. This needs T complete, to find its Record base; copying and releasing use
    // m_record and don't. The cast lets a Shared<const T> count and delete too.
    explicit Shared(T* target) : m_target(target), m_record(const_cast<std::remove_const_t<T>*>(target)) {
        Hold();
    }
    Shared(const Shared& other) : m_target(other.m_target), m_record(other.m_record) { Hold(); }
    // Ownership moves without touching the count; the emptied source then releases nothing.
    Shared(Shared&& other) noexcept
        : m_target(std::exchange(other.m_target, nullptr)),
          m_record(std::exchange(other.m_record, nullptr)) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> Shared(const Shared<U>& other)
        : m_target(other.m_target), m_record(other.m_record) {
        Hold();
    }
    ~Shared() { Release(); }
    // The parameter already owns the new target when the swap happens, and its destructor releases
    // the old one afterwards. Assigning a Shared to itself therefore never drops the count to
    // zero.
    Shared& operator=(Shared other) noexcept {
        std::swap(m_target, other.m_target);
        std::swap(m_record, other.m_record);
        return *this;
    }

    T* Get() const { return m_target; }
    explicit operator bool() const { return m_target != nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!m_target) ThrowNone(TypeNameOf<T>());
        return *m_target;
    }
    // Compares records rather than targets, since pointers to two bases of one object can differ
    // in address.
    template <class U>
    bool operator==(const Shared<U>& other) const {
        return m_record == other.m_record;
    }
    bool operator==(std::nullptr_t) const { return m_target == nullptr; }

    // False for null. The answer holds only as long as no other thread copies this same Shared
    // meanwhile.
    bool IsOnlyOwner() const { return m_record && m_record->m_owners.load(std::memory_order_acquire) == 1; }
    // The same record as another type; none when it isn't one.
    template <class U>
    Shared<U> As() const {
        return Shared<U>(dynamic_cast<U*>(m_target));
    }
    // Copies with the constructor of T: a derived record seen through a Shared<T> gives a plain T,
    // and members that are Shared or List go on sharing their targets.
    Shared<std::remove_const_t<T>> Clone() const {
        return m_target ? Shared<std::remove_const_t<T>>(new std::remove_const_t<T>(*m_target)) : nullptr;
    }

private:
    template <class>
    friend class Shared;
    // Relaxed order is enough, as taking another share publishes no data.
    void Hold() const {
        if (m_record) m_record->m_owners.fetch_add(1, std::memory_order_relaxed);
    }
    // fetch_sub gives the count before the step: of two owners the first sees 2 and leaves, the
    // second sees 1 and deletes. The acquire and release order makes what other owners wrote
    // visible before the destructor runs.
    void Release() const {
        if (m_record && m_record->m_owners.fetch_sub(1, std::memory_order_acq_rel) == 1) delete m_record;
    }

    T* m_target = nullptr;
    Record* m_record = nullptr;  // the same object; known as a Record where T is still incomplete
};

template <class T, class... Args>
Shared<T> Make(Args&&... args) {
    return Shared<T>(new T(std::forward<Args>(args)...));
}

// A list that several hold. List<T>() is none; New() and braces make one.
template <class T>
class List {
public:
    using Items = std::vector<T>;
    using value_type = T;

    List() = default;
    List(std::nullptr_t) {}
    List(std::initializer_list<T> items) : m_items(std::make_shared<Items>(items)) {}
    explicit List(Items items) : m_items(std::make_shared<Items>(std::move(items))) {}
    static List New() { return List(Items{}); }

    bool Exists() const { return m_items != nullptr; }
    bool IsEmpty() const { return !m_items || m_items->empty(); }
    int Count() const { return m_items ? static_cast<int>(m_items->size()) : 0; }

    // Const applies to the handle, not to the items, here and in the methods that change the list.
    // The index is checked while still signed, so -1 is reported as -1 and not as a huge size.
    T& operator[](int64_t index) const {
        Items& items = All();
        if (index < 0 || index >= std::ssize(items)) ThrowOutside(TypeNameOf<List>(), index, items.size());
        return items[static_cast<size_t>(index)];
    }
    T& First() const { return (*this)[0]; }
    // An empty list asks for index -1 and so throws a RangeError; a missing one fails in All()
    // first.
    T& Last() const { return (*this)[Count() - 1]; }

    // The item comes by value, so adding an element of this same list survives the growth of the
    // vector. Growth invalidates references and running loops.
    void Add(T item) const { All().push_back(std::move(item)); }
    void Clear() const { All().clear(); }
    void RemoveAt(int64_t index) const {
        (*this)[index];
        // The access above has thrown for a missing list or a bad index; erase itself checks
        // neither.
        All().erase(All().begin() + index);
    }
    // Removes the first equal item only. Without a list both ends are null, so it returns false
    // before reaching All().
    bool Remove(const T& item) const {
        const auto found = std::find(begin(), end(), item);
        if (found == end()) return false;
        All().erase(All().begin() + (found - begin()));
        return true;
    }
    bool Contains(const T& item) const { return std::find(begin(), end(), item) != end(); }

    T* begin() const { return m_items ? m_items->data() : nullptr; }
    T* end() const { return m_items ? m_items->data() + m_items->size() : nullptr; }

    // The items themselves, for algorithms; throws when there is no list.
    Items& All() const {
        if (!m_items) ThrowNone(TypeNameOf<List>());
        return *m_items;
    }
    List Clone() const { return m_items ? List(*m_items) : List(); }
    bool operator==(const List& other) const { return m_items == other.m_items; }

private:
    static_assert(!std::is_same_v<T, bool>, "a list of bool has no items to point at; use uint8_t");
    std::shared_ptr<Items> m_items;
};

// Keys in the order in which they were added; replacing a value keeps its place. Adding moves the values.
template <class K, class V>
class OrderedMap {
public:
    using Entry = std::pair<K, V>;

    OrderedMap() = default;
    // A repeated key keeps its first place and takes the last value: {a, 1}, {b, 2}, {a, 3} gives
    // a = 3, b = 2.
    OrderedMap(std::initializer_list<Entry> entries) {
        for (const Entry& entry : entries) Set(entry.first, entry.second);
    }

    int Count() const { return static_cast<int>(m_entries.size()); }
    bool IsEmpty() const { return m_entries.empty(); }

    // The pointer lasts until an entry is added or removed, as the values lie in a vector.
    template <class Q>
    V* Find(const Q& key) {
        const auto found = m_places.find(key);
        return found == m_places.end() ? nullptr : &m_entries[found->second].second;
    }
    template <class Q>
    const V* Find(const Q& key) const {
        return const_cast<OrderedMap*>(this)->Find(key);
    }
    template <class Q>
    bool Contains(const Q& key) const {
        return Find(key) != nullptr;
    }

    // The value of a key, made when it is missing.
    V& operator[](const K& key) {
        if (V* value = Find(key)) return *value;
        // The size before appending is the place of the new entry: with two entries it is 2. The
        // order of these two lines matters.
        m_places.emplace(key, m_entries.size());
        return m_entries.emplace_back(key, V{}).second;
    }
    void Set(const K& key, V value) { (*this)[key] = std::move(value); }
    // False, and nothing changed, when the key exists.
    bool Add(const K& key, V value) {
        if (Contains(key)) return false;
        Set(key, std::move(value));
        return true;
    }
    template <class Q>
    bool Remove(const Q& key) {
        const auto found = m_places.find(key);
        if (found == m_places.end()) return false;
        // Read before the erase, which invalidates found.
        const size_t place = found->second;
        m_places.erase(found);
        m_entries.erase(m_entries.begin() + static_cast<std::ptrdiff_t>(place));
        // Entries behind the gap have moved up by one: removing b from a, b, c turns the place of
        // c from 2 into 1. This visits all keys, so a removal costs time in proportion to the
        // count.
        for (auto& [name, at] : m_places)
            if (at > place) --at;
        return true;
    }
    void Clear() {
        m_entries.clear();
        m_places.clear();
    }

    auto begin() { return m_entries.begin(); }
    auto end() { return m_entries.end(); }
    auto begin() const { return m_entries.begin(); }
    auto end() const { return m_entries.end(); }

    // Order counts: the same pairs added in another order are unequal.
    bool operator==(const OrderedMap& other) const { return m_entries == other.m_entries; }

private:
    using Places =
        std::conditional_t<std::is_same_v<K, std::string>, TextMap<size_t>, std::unordered_map<K, size_t>>;
    // For each entry, m_places holds its index here under the same key. Both must change together,
    // and a key must not be altered through an iterator.
    std::vector<Entry> m_entries;
    Places m_places;
};

// A dictionary that several hold. Dictionary<K, V>() is none; New() and braces make one.
template <class K, class V>
class Dictionary {
public:
    using Map = OrderedMap<K, V>;

    Dictionary() = default;
    Dictionary(std::nullptr_t) {}
    Dictionary(std::initializer_list<std::pair<K, V>> entries) : m_map(std::make_shared<Map>(entries)) {}
    explicit Dictionary(Map map) : m_map(std::make_shared<Map>(std::move(map))) {}
    static Dictionary New() { return Dictionary(Map{}); }

    bool Exists() const { return m_map != nullptr; }
    bool IsEmpty() const { return !m_map || m_map->IsEmpty(); }
    int Count() const { return m_map ? m_map->Count() : 0; }

    // A missing dictionary reads as an empty one here, while operator[] throws for it and inserts
    // a missing key.
    template <class Q>
    V* Find(const Q& key) const {
        return m_map ? m_map->Find(key) : nullptr;
    }
    template <class Q>
    bool Contains(const Q& key) const {
        return Find(key) != nullptr;
    }
    V& operator[](const K& key) const { return All()[key]; }
    void Set(const K& key, V value) const { All().Set(key, std::move(value)); }
    template <class Q>
    bool Remove(const Q& key) const {
        return m_map && m_map->Remove(key);
    }
    void Clear() const { All().Clear(); }

    auto begin() const { return Range().begin(); }
    auto end() const { return Range().end(); }

    Map& All() const {
        if (!m_map) ThrowNone(TypeNameOf<Dictionary>());
        return *m_map;
    }
    Dictionary Clone() const { return m_map ? Dictionary(*m_map) : Dictionary(); }
    bool operator==(const Dictionary& other) const { return m_map == other.m_map; }

private:
    // An empty map takes the place of a missing one, so that begin() and end() come from the same
    // container. All missing dictionaries of this type share it, so nothing may be added to it.
    Map& Range() const {
        static Map none;
        return m_map ? *m_map : none;
    }
    std::shared_ptr<Map> m_map;
};

}  // namespace torvex
