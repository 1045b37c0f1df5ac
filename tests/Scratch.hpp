#pragma once
#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/core/Files.hpp"
#include "engine/core/Text.hpp"

/// A folder for files of a test. No other test writes there: tests run side by side in processes of their
/// own.
struct Scratch {
    const std::string folder;
    explicit Scratch(const char* name)
        : folder(testing::TempDir() + str("mizzlewick-", getpid(), '-', name)) {
        Files::remove(folder);
        Files::makeFolder(folder);
    }
    ~Scratch() { Files::remove(folder); }
    Scratch(const Scratch&) = delete;
    Scratch& operator=(const Scratch&) = delete;
};
