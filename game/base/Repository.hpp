#pragma once
// Tables of saved records in memory. A record is an Object with `int pk() const` and, in a Repository2,
// `index1()`; neither may change while the record is in the table.
//
//     class WdHeroRepository : public Repository1<WdHeroEntity> {};      // and BEAN(Repository, …)
#include <stdexcept>
#include <unordered_map>
#include <vector>

#include "engine/core/Log.hpp"
#include "engine/core/Object.hpp"
#include "engine/core/Text.hpp"

/// Rows in slots: a new row takes the slot that was freed last, so a save lists rows in a stable order.
template <class T>
class SlotTable {
    std::vector<Ref<T>> slots_;
    std::vector<int> free_;
    std::unordered_map<int, int> slotOf_;

  public:
    T* find(int pk) const {
        auto at = slotOf_.find(pk);
        return at == slotOf_.end() ? nullptr : slots_[at->second].get();
    }
    bool contains(int pk) const { return slotOf_.contains(pk); }
    void put(int pk, Ref<T> row) {
        auto [at, isNew] = slotOf_.try_emplace(pk, int(slots_.size()));
        if (!isNew) {
            slots_[at->second] = row;
        } else if (free_.empty()) {
            slots_.push_back(row);
        } else {
            at->second = free_.back();
            free_.pop_back();
            slots_[at->second] = row;
        }
    }
    void remove(int pk) {
        auto at = slotOf_.find(pk);
        if (at == slotOf_.end()) return;
        slots_[at->second] = nullptr;
        free_.push_back(at->second);
        slotOf_.erase(at);
    }
    void clear() { *this = {}; }
    std::vector<Ref<T>> all() const {
        std::vector<Ref<T>> rows;
        rows.reserve(slotOf_.size());
        for (const Ref<T>& row : slots_)
            if (row) rows.push_back(row);
        return rows;
    }
};

template <class T>
class Repository1 : public Object {
  protected:
    SlotTable<T> table;
    int maxPK = 0;

    virtual void onCreate(T&) {}
    virtual void onDelete(T&) {}
    virtual void onClear() {}

  public:
    using Row = T;

    /// Throws when the key is taken already.
    void Create(Ref<T> item) {
        int pk = item->pk();
        if (table.contains(pk)) throw std::runtime_error(str("row ", pk, " exists already"));
        table.put(pk, item);
        onCreate(*item);
        maxPK = std::max(maxPK, pk);
    }
    Ref<T> Read(int pk) const { return Ref<T>(table.find(pk)); }
    std::vector<Ref<T>> ReadAll() const { return table.all(); }
    std::vector<Ref<T>> GetAll() const { return table.all(); }
    /// Replaces the row with the same key in its place. Doesn't count for GetMaxPk.
    void CreateOrUpdate(Ref<T> item) {
        if (Ref<T> old = Read(item->pk())) onDelete(*old);
        table.put(item->pk(), item);
        onCreate(*item);
    }
    void Delete(int pk) {
        Ref<T> row = Read(pk);
        if (!row) return;
        table.remove(pk);
        onDelete(*row);
    }
    template <class Check>
    void DeleteIf(Check check) {
        for (const Ref<T>& row : ReadAll())
            if (check(*row)) Delete(row->pk());
    }
    void Clear() {
        table.clear();
        onClear();
        maxPK = 0;
    }
    /// New records get this plus one. It only grows while the game runs.
    int GetMaxPk() const { return maxPK; }
    /// Leaves out what a damaged save has twice, and numbers from which new records couldn't go on counting.
    void Import(const std::vector<Ref<T>>& data) {
        constexpr int largest = 1'000'000'000;
        Clear();
        for (const Ref<T>& row : data) {
            if (row && std::abs(int64_t(row->pk())) < largest && !table.contains(row->pk())) {
                Create(row);
            } else {
                log::error(str(rec::typeName<T>(), ' ', row ? row->pk() : 0, " is left out"));
            }
        }
    }
    std::vector<Ref<T>> Export() const { return table.all(); }
};

/// Finds rows also by a second value, such as the code of their area.
template <class T, class Index = int>
class Repository2 : public Repository1<T> {
    std::unordered_map<Index, SlotTable<T>> idx1Table;

    void onCreate(T& row) override { idx1Table[row.index1()].put(row.pk(), Ref<T>(&row)); }
    void onDelete(T& row) override { idx1Table[row.index1()].remove(row.pk()); }
    void onClear() override { idx1Table.clear(); }

  public:
    std::vector<Ref<T>> ReadAllIndex1(const Index& index) const {
        auto at = idx1Table.find(index);
        return at == idx1Table.end() ? std::vector<Ref<T>>{} : at->second.all();
    }
};
