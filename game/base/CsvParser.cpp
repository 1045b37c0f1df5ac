/*
 * Cuts delimited text into lines and cells, either stored as rows or streamed to a callback. Both
 * ways share eachLine and split, which work on views into the text. Parse copies the cells into
 * strings, while readRows passes the views on, so those are valid only as long as the text.
 */
#include "game/base/CsvParser.hpp"

#include <stdexcept>

#include "engine/core/Text.hpp"

namespace {
/// Line ends of any kind; blank lines and comments are no lines.
template <class Line>
void eachLine(std::string_view text, Line line) {
    int number = 1;
    for (size_t from = 0; from < text.size();) {
        size_t end = std::min(text.find_first_of("\r\n", from), text.size());
        if (end > from && text[from] != '#') line(text.substr(from, end - from), number);
        // Only \n counts, so \r\n is one line: its \r ends the line and its \n then ends an empty
        // one that is skipped.
        if (end < text.size() && text[end] == '\n') ++number;
        from = end + 1;
    }
}

void split(std::string_view line, char delimiter, std::vector<std::string_view>& cells) {
    cells.clear();
    // There is no quoting, and empty cells count: with a comma as delimiter, "a,," gives three
    // cells.
    for (size_t from = 0;;) {
        size_t end = line.find(delimiter, from);
        cells.push_back(line.substr(from, end == line.npos ? end : end - from));
        if (end == line.npos) return;
        from = end + 1;
    }
}
}  // namespace

template <class T>
T CsvRow::number(const std::string& cell) {
    T value{};
    if (cell.empty() || !rec::readText(cell, &value, rec::typeOf<T>()))
        throw std::runtime_error("\"" + cell + "\" is no number");
    return value;
}
template int CsvRow::number<int>(const std::string&);
template float CsvRow::number<float>(const std::string&);
template double CsvRow::number<double>(const std::string&);

bool CsvRow::NextBool() {
    // Past the last cell, at throws std::out_of_range. Any other spelling, such as True, reads as
    // false.
    const std::string& cell = data.at(index++);
    return cell == "TRUE" || cell == "true";
}

void CsvParser::Parse(std::string_view text, char delimiter) {
    data.clear();
    std::vector<std::string_view> cells;
    eachLine(text, [&](std::string_view line, int) {
        split(line, delimiter, cells);
        data.push_back({{cells.begin(), cells.end()}});
    });
}

void csv::readRows(std::string_view text, void* context,
                   void (*row)(void* context, const std::vector<std::string_view>& columns,
                               const std::vector<std::string_view>& cells)) {
    std::vector<std::string_view> columns, cells;
    eachLine(text, [&](std::string_view line, int number) {
        if (columns.empty()) return split(line, '\t', columns);
        split(line, '\t', cells);
        // A runtime_error gains the line number within the text, blank and comment lines counted;
        // other exceptions pass unchanged.
        try {
            row(context, columns, cells);
        } catch (const std::runtime_error& e) {
            throw std::runtime_error(str("line ", number, ": ", e.what()));
        }
    });
    if (columns.empty()) throw std::runtime_error("a table without a header row");
}
