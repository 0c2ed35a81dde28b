#include "postscript/judges.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <fstream>

#include "platform/files/files.h"

std::string run(const std::string& command) {
    std::string said;
    FILE* pipe = popen((command + " 2>&1").c_str(), "r");
    for (int c; (c = fgetc(pipe)) != EOF;) said += char(c);
    EXPECT_EQ(pclose(pipe), 0) << command << '\n' << said;
    return said;
}

std::string judged(const std::string& command, const std::string& bytes) {
    const std::string file = (platform::temporary_folder() / "judged").string();
    std::ofstream(file, std::ios::binary) << bytes;
    return run(command + " '" + file + "'");
}
