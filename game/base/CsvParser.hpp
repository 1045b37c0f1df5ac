#pragma once
// Tab-separated tables: a header row of column names, then a row a line; lines with # are comments.
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Object.hpp"
#include "engine/core/Record.hpp"

/// The cells of one line, read by column or one after the other.
struct CsvRow {
    std::vector<std::string> data;
    int index = 0;  // next cell to read

    int Count() const { return int(data.size()); }
    bool HasNext() const { return index < Count(); }
    /// Empty when the row is used up.
    std::string NextString() { return HasNext() ? data[index++] : std::string(); }
    // A cell that is no number throws.
    int NextInt() { return number<int>(NextString()); }
    float NextFloat() { return number<float>(NextString()); }
    double NextDouble() { return number<double>(NextString()); }
    bool NextBool();
    const std::string& AsString(int column) const { return data.at(column); }
    int AsInt(int column) const { return number<int>(AsString(column)); }
    float AsFloat(int column) const { return number<float>(AsString(column)); }
    double AsDouble(int column) const { return number<double>(AsString(column)); }
    bool AsBool(int column) const { return AsString(column) == "TRUE"; }

  private:
    template <class T>
    static T number(const std::string& cell);
};

class CsvParser {
  public:
    std::vector<CsvRow> data;  // the header first

    void Parse(std::string_view text, char delimiter = '\t');
    int Count() const { return int(data.size()); }
    const CsvRow& GetRow(int index) const { return data.at(index); }
};

namespace csv {
/// Calls once a data row; throws with the row's place when one can't be read.
void readRows(std::string_view text, void* context,
              void (*row)(void* context, const std::vector<std::string_view>& columns,
                          const std::vector<std::string_view>& cells));
}  // namespace csv

/// The rows of a table, filled by column name. A column that names no field is ignored, an empty cell leaves
/// the field's default, a cell that doesn't convert fails the whole table.
template <class T>
std::vector<Ref<T>> ReadTable(std::string_view text) {
    std::vector<Ref<T>> rows;
    csv::readRows(text, &rows, [](void* rows, const auto& columns, const auto& cells) {
        Ref<T> row = make<T>();
        rec::readCells(columns, cells, row.get(), rec::typeOf<T>());
        if (auto hook = rec::typeOf<T>().afterRead) hook(row.get());
        static_cast<std::vector<Ref<T>>*>(rows)->push_back(row);
    });
    return rows;
}
