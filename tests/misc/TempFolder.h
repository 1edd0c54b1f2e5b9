/*
 * Gives a test its own folder on disk and removes it with all its content in the destructor. Tests
 * prepare files with Write, pass the library a path made by operator/, and inspect the outcome
 * with Read and Has, which use the system's own path form.
 */
#pragma once
#include "misc/src/qxstring.h"

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <unistd.h>

// An empty folder that goes with the test.
class TempFolder {
public:
    TempFolder() {
        // mkdtemp replaces the six X in place, so it needs a writable string.
        std::string name = std::filesystem::temp_directory_path() / "qxtestXXXXXX";
        mPath = mkdtemp(name.data());
    }
    ~TempFolder() { std::filesystem::remove_all(mPath); }
    // A copy would remove the folder while the other object still uses it.
    TempFolder(const TempFolder&) = delete;

    const std::filesystem::path& Path() const { return mPath; }
    // As the library writes paths.
    qxstring operator/(const std::string& name) const {
        auto path = (mPath / name).string();
        for (auto& c : path)
            if (c == '/') c = '\\';
        return path;
    }
    void Write(const std::string& name, const std::string& bytes) const {
        std::filesystem::create_directories((mPath / name).parent_path());
        std::ofstream(mPath / name, std::ios::binary) << bytes;
    }
    // A missing file reads as empty; Has tells the two apart.
    std::string Read(const std::string& name) const {
        std::ifstream file(mPath / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    bool Has(const std::string& name) const { return std::filesystem::exists(mPath / name); }

private:
    std::filesystem::path mPath;
};
