#include "platform/files/resource_file.h"

#include <gtest/gtest.h>

using platform::ResourceFile;

TEST(ResourceFile, each_block_comes_back_as_written_or_not_at_all) {
    const platform::FilePath path = platform::temporary_folder() / "blocks";
    ResourceFile written, read;
    EXPECT_FALSE(read.read(path));  // missing: empty
    written.put(7, -3, std::string_view("a\0b", 3));
    written.put(7, 256, "");
    written.put(8, 256, "gone");
    written.remove(8, 256);
    ASSERT_FALSE(written.write(path));
    ASSERT_FALSE(read.read(path));
    EXPECT_EQ(read, written);
    EXPECT_EQ(read.get(7, -3).size(), 3u);
    EXPECT_NE(read.get(7, 256).data(), nullptr);
    EXPECT_EQ(read.get(8, 256).data(), nullptr);

    std::string whole;
    ASSERT_FALSE(platform::read_file(path, whole));
    for (size_t i = 0; i < whole.size(); ++i) {
        std::string broken = whole;
        broken[i] ^= 0x40;
        ASSERT_FALSE(platform::replace_file(path, broken));
        EXPECT_TRUE(read.read(path)) << "byte " << i;
        const auto blocks_kept = [&] {
            const std::string_view first = read.get(7, -3);
            EXPECT_TRUE(!first.data() || first == written.get(7, -3)) << "byte " << i;
            return !!first.data() + !!read.get(7, 256).data();
        };
        EXPECT_EQ(blocks_kept(), 1) << "byte " << i;
        ASSERT_FALSE(platform::replace_file(path, whole.substr(0, i)));
        read.read(path);
        EXPECT_LE(blocks_kept(), 1) << i << " bytes";
    }
    std::filesystem::remove(path);
}
