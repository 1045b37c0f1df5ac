#pragma once
#include <string>
#include <string_view>

/// A tab-separated table as JSON: a list with an object for each row, its members named by the columns.
struct Csv2Json {
    static std::string ToJson(std::string_view csv, char delimiter = '\t');
    /// What is written without quotes: whole numbers without a sign, and true or false in any letter case.
    static bool IsNumber(std::string_view value);
    static bool IsBool(std::string_view value);
};
