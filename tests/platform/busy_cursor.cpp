#include "platform/windows/busy_cursor.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QThread>

#include "platform/event_loop.h"

TEST(BusyCursor, ShowsWhenWorkTakesLongAndGoesWhenTheProgramWaitsAgain) {
    RestSpinCursor(20);
    QThread::msleep(30);  // waiting is no work
    SpinCursor();
    EXPECT_FALSE(QApplication::overrideCursor());
    QThread::msleep(30);
    SpinCursor();
    EXPECT_TRUE(QApplication::overrideCursor());

    int ticks = 0;
    platform::Timer timer([&ticks] { ++ticks; });
    timer.repeat(10);
    platform::run_until([&ticks] { return ticks > 3; });
    EXPECT_FALSE(QApplication::overrideCursor());
}
