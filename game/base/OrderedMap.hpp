#pragma once
#include <stdexcept>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/core/Text.hpp"

/// A map that keeps its entries in the order in which they came; a replaced value keeps its place.
template <class K, class V>
class OrderedMap {
    std::vector<std::pair<K, V>> entries_;
    std::unordered_map<K, size_t> places_;

    static std::string describe(const K& key) {
        if constexpr (requires { key.ToString(); }) {
            return key.ToString();
        } else {
            return str(key);
        }
    }

  public:
    /// The value, or none (an empty list) when the key is absent.
    const V& find(const K& key) const {
        static const V none{};
        auto place = places_.find(key);
        return place == places_.end() ? none : entries_[place->second].second;
    }
    bool contains(const K& key) const { return places_.count(key) != 0; }
    /// The value of a key that must be there.
    const V& at(const K& key) const {
        auto place = places_.find(key);
        if (place == places_.end()) throw std::out_of_range("no entry " + describe(key));
        return entries_[place->second].second;
    }

    /// Puts in a new key; one that is there already is an error.
    V& add(const K& key, V value) {
        if (!places_.emplace(key, entries_.size()).second)
            throw std::invalid_argument("a second entry " + describe(key));
        return entries_.emplace_back(key, std::move(value)).second;
    }
    void set(const K& key, V value) {
        auto [place, isNew] = places_.emplace(key, entries_.size());
        if (isNew) {
            entries_.emplace_back(key, std::move(value));
        } else {
            entries_[place->second].second = std::move(value);
        }
    }
    /// The value to change, made when the key is new.
    V& operator[](const K& key) {
        auto [place, isNew] = places_.emplace(key, entries_.size());
        if (isNew) entries_.emplace_back(key, V{});
        return entries_[place->second].second;
    }
    void clear() {
        entries_.clear();
        places_.clear();
    }

    size_t size() const { return entries_.size(); }
    bool empty() const { return entries_.empty(); }
    auto begin() const { return entries_.begin(); }
    auto end() const { return entries_.end(); }
};
