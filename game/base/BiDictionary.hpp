/*
 * Stores each pair twice, in a map by key and in a map by value, so both directions are looked up
 * in logarithmic time. Add, the removals and Clear change both maps together, which keeps them
 * mirror images; iteration and Count use the map by key.
 */
#pragma once
#include <map>
#include <stdexcept>

namespace DataStructures {

/// A one-to-one map that is searched from both sides.
template <class TKey, class TValue>
class BiDictionary {
    std::map<TKey, TValue> forward;
    std::map<TValue, TKey> reverse;

    template <class T>
    static bool IsNone(const T& value) {
        // Only types that compare with nullptr can be none; an int 0 is an ordinary value.
        if constexpr (requires { value == nullptr; }) {
            return value == nullptr;
        } else {
            return false;
        }
    }
    /// Throws when the pair isn't there.
    template <class From, class To>
    static bool Remove(From& from, To& to, const typename From::key_type& key) {
        auto pair = from.find(key);
        if (pair == from.end()) throw std::out_of_range("no such pair");
        // The other side goes first, because pair->second lives in the node that the next line
        // frees.
        const bool hadBoth = to.erase(pair->second) > 0;
        from.erase(pair);
        return hadBoth;
    }

  public:
    const std::map<TKey, TValue>& KeyMap() const { return forward; }
    const std::map<TValue, TKey>& ValueMap() const { return reverse; }

    /// Nothing happens when one of them is none; a key or value that is there already throws.
    void Add(const TKey& key, const TValue& value) {
        if (IsNone(key) || IsNone(value)) return;
        // Both sides are checked before either changes: after Add(1, 5), Add(2, 5) would otherwise
        // leave two entries in forward and one in reverse.
        if (ContainsKey(key) || ContainsValue(value)) throw std::invalid_argument("a second pair of one key");
        forward.emplace(key, value);
        reverse.emplace(value, key);
    }
    bool RemoveKey(const TKey& key) { return Remove(forward, reverse, key); }
    bool RemoveValue(const TValue& value) { return Remove(reverse, forward, value); }
    void Clear() {
        forward.clear();
        reverse.clear();
    }
    bool ContainsKey(const TKey& key) const { return forward.contains(key); }
    bool ContainsValue(const TValue& value) const { return reverse.contains(value); }
    int Count() const { return int(forward.size()); }

    auto begin() const { return forward.begin(); }
    auto end() const { return forward.end(); }
};
}  // namespace DataStructures
