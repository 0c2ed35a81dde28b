#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/files/files.h"

// A folder with all that lies in it, for pages that offer files. No page of this edition does.

struct FileNode {
    std::string name;
    platform::FilePath path;
    std::vector<FileNode> children;
};

struct DirectoryContentsList {
    platform::FilePath path;
    std::unique_ptr<FileNode> root;
};
