#include "platform/windows/look.h"

#include <QApplication>
#include <QFontInfo>
#include <QPainter>
#include <QPalette>
#include <QProxyStyle>
#include <QStyleOption>
#include <QSvgRenderer>
#include <algorithm>
#include <cstring>

#include "platform/controls/style.h"
#include "platform/drawing/fonts.h"
#include "platform/files/resources.h"
#include "platform/windows/look_inside.h"

namespace platform {

namespace {

constexpr Look kLight = {
    .dark = false,
    .desk = {0xD9, 0xDC, 0xE1},
    .panel = {0xF6, 0xF7, 0xF9},
    .field = {0xFF, 0xFF, 0xFF},
    .text = {0x1D, 0x21, 0x28},
    .faint = {0x8A, 0x91, 0x9C},
    .line = {0xCB, 0xCF, 0xD6},
    .accent = {0x2F, 0x6F, 0xDE},
    .on_accent = {0xFF, 0xFF, 0xFF},
};

constexpr Look kDark = {
    .dark = true,
    .desk = {0x1A, 0x1C, 0x20},
    .panel = {0x2A, 0x2D, 0x33},
    .field = {0x1F, 0x22, 0x27},
    .text = {0xE6, 0xE8, 0xEC},
    .faint = {0x84, 0x8B, 0x97},
    .line = {0x42, 0x46, 0x4F},
    .accent = {0x4C, 0x8D, 0xF6},
    .on_accent = {0xFF, 0xFF, 0xFF},
};

Look current = kLight;

QPalette palette_of(const Look& look) {
    const QColor text = toolkit_color(look.text), faint = toolkit_color(look.faint);
    const QColor panel = toolkit_color(look.panel), line = toolkit_color(look.line);
    QPalette palette(panel);
    palette.setColor(QPalette::Window, panel);
    palette.setColor(QPalette::Button, panel);
    palette.setColor(QPalette::Base, toolkit_color(look.field));
    palette.setColor(QPalette::AlternateBase, panel);
    palette.setColor(QPalette::ToolTipBase, panel);
    palette.setColor(QPalette::Mid, line);
    palette.setColor(QPalette::Highlight, toolkit_color(look.accent));
    palette.setColor(QPalette::HighlightedText, toolkit_color(look.on_accent));
    palette.setColor(QPalette::Link, toolkit_color(look.accent));
    for (const auto role :
         {QPalette::WindowText, QPalette::ButtonText, QPalette::Text, QPalette::ToolTipText}) {
        palette.setColor(role, text);
        palette.setColor(QPalette::Disabled, role, faint);
    }
    palette.setColor(QPalette::PlaceholderText, faint);
    palette.setColor(QPalette::Disabled, QPalette::Highlight, line);
    return palette;
}

// Flat items, flat scroll bars and without the keys that open menus by Alt alone: Alt is Option.
class Style : public QProxyStyle {
public:
    Style() : QProxyStyle(make_control_style()) {}

    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* more) const override {
        if (hint == SH_MenuBar_AltKeyNavigation) return 0;
        if (hint == SH_ScrollBar_LeftClickAbsolutePosition) return 0;
        if (hint == SH_DialogButtonBox_ButtonsHaveIcons) return 0;
        return QProxyStyle::styleHint(hint, option, widget, more);
    }

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
        if (metric == PM_ScrollBarExtent) return kScrollBarWidth;
        if (metric == PM_DockWidgetSeparatorExtent) return 5;
        if (metric == PM_MenuBarVMargin) return 2;
        if (metric == PM_MenuBarHMargin) return 4;
        return QProxyStyle::pixelMetric(metric, option, widget);
    }

    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                         const QWidget* widget) const override {
        if (control != CC_ScrollBar) return QProxyStyle::subControlRect(control, option, part, widget);
        const auto& bar = static_cast<const QStyleOptionSlider&>(*option);
        const bool across = bar.orientation == Qt::Horizontal;
        const int length = across ? bar.rect.width() : bar.rect.height();
        const int range = bar.maximum - bar.minimum;
        const int thumb =
            range <= 0 ? length
                       : std::clamp(int(int64_t{length} * bar.pageStep / (int64_t{range} + bar.pageStep)),
                                    std::min(kSmallestThumb, length), length);
        const int start =
            sliderPositionFromValue(bar.minimum, bar.maximum, bar.sliderPosition, length - thumb);
        const auto span = [&](int from, int to) {
            return across ? QRect(from, 0, to - from, bar.rect.height())
                          : QRect(0, from, bar.rect.width(), to - from);
        };
        switch (part) {
            case SC_ScrollBarSlider:
                return span(start, start + thumb);
            case SC_ScrollBarGroove:
                return span(0, length);
            case SC_ScrollBarSubPage:
                return span(0, start);
            case SC_ScrollBarAddPage:
                return span(start + thumb, length);
            default:
                return {};  // no arrows
        }
    }

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        if (element == PE_IndicatorDockWidgetResizeHandle)
            return painter->fillRect(option->rect, toolkit_color(current.desk));
        QProxyStyle::drawPrimitive(element, option, painter, widget);
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
        if (element == CE_MenuBarEmptyArea)
            return painter->fillRect(option->rect, toolkit_color(current.panel));
        if (element != CE_MenuBarItem) return QProxyStyle::drawControl(element, option, painter, widget);
        const auto& title = static_cast<const QStyleOptionMenuItem&>(*option);
        const bool chosen = option->state & State_Selected && option->state & State_Enabled;
        painter->fillRect(option->rect, toolkit_color(current.panel));
        if (chosen) {
            painter->setRenderHint(QPainter::Antialiasing);
            painter->setPen(Qt::NoPen);
            painter->setBrush(toolkit_color(current.line));
            painter->drawRoundedRect(option->rect.adjusted(1, 1, -1, -1), 5, 5);
        }
        drawItemText(painter, option->rect, Qt::AlignCenter | Qt::TextShowMnemonic, option->palette,
                     option->state & State_Enabled, title.text, QPalette::ButtonText);
    }

    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                           const QWidget* widget) const override {
        const QSize usual = QProxyStyle::sizeFromContents(type, option, size, widget);
        if (type == CT_MenuItem && usual.height() > 10) return usual + QSize(8, 4);
        return type == CT_MenuBarItem ? usual + QSize(4, 4) : usual;
    }

    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override {
        if (control != CC_ScrollBar) return QProxyStyle::drawComplexControl(control, option, painter, widget);
        painter->fillRect(option->rect, toolkit_color(current.panel));
        const auto& bar = static_cast<const QStyleOptionSlider&>(*option);
        if (bar.maximum <= bar.minimum) return;
        const bool held = option->activeSubControls & SC_ScrollBarSlider && option->state & State_Sunken;
        const bool hovered = option->state & State_MouseOver;
        QColor color = toolkit_color(held || hovered ? current.faint : current.line);
        if (held) color = toolkit_color(current.accent);
        const QRectF thumb =
            QRectF(subControlRect(control, option, SC_ScrollBarSlider, widget)).adjusted(3, 3, -3, -3);
        const double round = std::min(thumb.width(), thumb.height()) / 2;
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(Qt::NoPen);
        painter->setBrush(color);
        painter->drawRoundedRect(thumb, round, round);
    }

private:
    static constexpr int kScrollBarWidth = 13;
    static constexpr int kSmallestThumb = 30;
};

}  // namespace

const Look& look() { return current; }

void set_dark(bool dark) {
    current = dark ? kDark : kLight;
    QApplication::setPalette(palette_of(current));
}

Font text_style(int16_t number) {
    const QFontInfo desktop(QApplication::font());
    int32_t style[2] = {1000, kPlain};  // thousandths of the size, style
    const std::string_view packed = resource("styles", number);
    if (packed.size() == sizeof style) std::memcpy(style, packed.data(), sizeof style);
    return Font(desktop.family().toStdString(), desktop.pixelSize() * style[0] / 1000.0, unsigned(style[1]));
}

void dress(QApplication& application) {
    // Whatever its theme, a dark desktop gives its programs dark windows.
    const bool dark = application.palette().color(QPalette::Window).lightness() < 128;
    QApplication::setStyle(new Style);
    set_dark(dark);
    const std::string_view icon = resource("icons/program.svg");
    QPixmap dots(64, 64);
    dots.fill(Qt::transparent);
    QPainter painter(&dots);
    QSvgRenderer(QByteArray(icon.data(), qsizetype(icon.size()))).render(&painter);
    painter.end();
    application.setWindowIcon(dots);
}

}  // namespace platform
