#include "platform/windows/main_window.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "support/support.h"

TEST(MainWindow, opens_and_takes_its_picture) {
    platform::MainWindow window;
    window.show();
    const std::string path = support::picture_path("main-window");
    std::filesystem::remove(path);
    ASSERT_TRUE(window.save_picture(path));
    EXPECT_GT(std::filesystem::file_size(path), 1000u);
}
