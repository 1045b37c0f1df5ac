/*
 * Turns delimited text into JSON by hand: the first row names the members, each later row becomes
 * an object, and cells that look like whole numbers or booleans stay unquoted.
 */
#include "game/base/Csv2Json.hpp"

#include <algorithm>

#include "game/base/CsvParser.hpp"

bool Csv2Json::IsNumber(std::string_view value) {
    // An empty cell, -5 and 1.5 are no numbers here and end up as quoted text.
    return !value.empty() && value.find_first_not_of("0123456789") == value.npos;
}

bool Csv2Json::IsBool(std::string_view value) {
    std::string lower(value);
    std::ranges::transform(lower, lower.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return lower == "true" || lower == "false";
}

static std::string quoted(std::string_view value) {
    std::string text = "\"";
    for (const char c : value) {
        if (c == '"' || c == '\\') text += '\\';
        text += c;
    }
    return text + '"';
}

std::string Csv2Json::ToJson(std::string_view csv, char delimiter) {
    CsvParser table;
    table.Parse(csv, delimiter);
    const std::vector<std::string>& columns = table.GetRow(0).data;
    std::string json = "[\n";
    // Row 0 holds the names; with no further rows the result is an empty list.
    for (int i = 1; i < table.Count(); ++i) {
        CsvRow row = table.GetRow(i);
        json += "  {\n";
        for (const std::string& column : columns) {
            const std::string value = row.NextString();
            json += "    \"" + column + "\": " + (IsNumber(value) || IsBool(value) ? value : quoted(value));
            // Addresses are compared rather than names, so a repeated column name can't end the
            // object early.
            json += &column == &columns.back() ? "\n" : ",\n";
        }
        json += i + 1 == table.Count() ? "  }\n" : "  },\n";
    }
    return json + "]\n";
}
