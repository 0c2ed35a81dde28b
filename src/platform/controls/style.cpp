#include "platform/controls/style.h"

#include <QCheckBox>
#include <QComboBox>
#include <QPainter>
#include <QPainterPath>
#include <QProxyStyle>
#include <QRadioButton>
#include <QStyleFactory>
#include <QStyleOption>
#include <algorithm>

#include "platform/windows/look_inside.h"

namespace platform {

namespace {

constexpr double kRound = 5;
constexpr int kIndicator = 16;

QColor mixed(QColor a, QColor b, double share_of_b) {
    const auto part = [share_of_b](int x, int y) { return int(x + (y - x) * share_of_b); };
    return QColor(part(a.red(), b.red()), part(a.green(), b.green()), part(a.blue(), b.blue()));
}

// The colours of one item as it stands.
struct Paint {
    explicit Paint(const QStyleOption& option)
        : enabled(option.state & QStyle::State_Enabled),
          focused(enabled && option.state & QStyle::State_HasFocus),
          pressed(enabled && option.state & QStyle::State_Sunken),
          hovered(enabled && option.state & QStyle::State_MouseOver) {}

    bool enabled, focused, pressed, hovered;

    QColor accent = toolkit_color(look().accent), panel = toolkit_color(look().panel);
    QColor text = toolkit_color(look().text);
    // Borders stand out enough to be found, also on the dark panel.
    QColor border() const { return mixed(panel, text, enabled ? 0.32 : 0.16); }
    QColor field() const { return enabled ? toolkit_color(look().field) : panel; }
    QColor button() const {
        const QColor face = look().dark ? mixed(panel, text, 0.1) : toolkit_color(look().field);
        return mixed(enabled ? face : panel, text, pressed ? 0.14 : hovered ? 0.05 : 0);
    }
    // What is on, and the default button.
    QColor full() const {
        if (!enabled) return mixed(panel, text, 0.25);
        return mixed(accent, text, pressed ? 0.2 : hovered ? 0.08 : 0);
    }
    QColor on_full() const { return enabled ? toolkit_color(look().on_accent) : panel; }
};

void box(QPainter& painter, const QRectF& rect, QColor face, QColor border, double round = kRound) {
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(border, 1));
    painter.setBrush(face);
    painter.drawRoundedRect(rect.adjusted(0.5, 0.5, -0.5, -0.5), round, round);
}

void ring(QPainter& painter, const QRectF& rect, const Paint& paint, double round = kRound) {
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(paint.accent, 2));
    painter.setBrush(Qt::NoBrush);
    painter.drawRoundedRect(rect.adjusted(1, 1, -1, -1), round - 0.5, round - 0.5);
}

// Filled: on a scaled screen the contents would cover some sides of a drawn rectangle.
void draw_frame(QPainter& painter, const QRect& rect, QColor color) {
    const QRect inside = rect.adjusted(1, 1, -1, -1);
    for (const QRect& side : QRegion(rect) - inside) painter.fillRect(side, color);
}

// A corner that points down, or up.
void chevron(QPainter& painter, const QRectF& rect, QColor color, bool up = false) {
    const QPointF middle = rect.center();
    const double side = up ? -1 : 1;
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(color, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(QPolygonF({middle + QPointF(-3.5, -1.75 * side), middle + QPointF(0, 1.75 * side),
                                    middle + QPointF(3.5, -1.75 * side)}));
}

class ControlStyle : public QProxyStyle {
public:
    ControlStyle() : QProxyStyle(QStyleFactory::create("Fusion")) {}

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
        switch (metric) {
            case PM_IndicatorWidth:
            case PM_IndicatorHeight:
            case PM_ExclusiveIndicatorWidth:
            case PM_ExclusiveIndicatorHeight:
                return kIndicator;
            case PM_LayoutLeftMargin:
            case PM_LayoutTopMargin:
            case PM_LayoutRightMargin:
            case PM_LayoutBottomMargin:
                return 12;
            case PM_LayoutHorizontalSpacing:
            case PM_LayoutVerticalSpacing:
                return 8;
            case PM_ButtonShiftHorizontal:
            case PM_ButtonShiftVertical:
                return 0;
            default:
                return QProxyStyle::pixelMetric(metric, option, widget);
        }
    }

    QRect subElementRect(SubElement element, const QStyleOption* option,
                         const QWidget* widget) const override {
        const QRect usual = QProxyStyle::subElementRect(element, option, widget);
        return element == SE_LineEditContents ? usual.adjusted(3, 0, -3, 0) : usual;
    }

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        const Paint paint(*option);
        painter->save();
        switch (element) {
            case PE_PanelButtonCommand: {
                const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
                const bool full = button && button->features & QStyleOptionButton::DefaultButton;
                if (full)
                    box(*painter, option->rect, paint.full(), paint.full());
                else
                    box(*painter, option->rect, paint.button(), paint.border());
                if (paint.focused && !full) ring(*painter, option->rect, paint);
                if (paint.focused && full)
                    box(*painter, QRectF(option->rect).adjusted(2, 2, -2, -2), Qt::transparent,
                        paint.on_full(), kRound - 2);
                break;
            }
            case PE_FrameLineEdit:
                box(*painter, option->rect, Qt::transparent, paint.border());
                if (paint.focused) ring(*painter, option->rect, paint);
                break;
            case PE_PanelLineEdit:
                box(*painter, option->rect, paint.field(), paint.border());
                if (paint.focused) ring(*painter, option->rect, paint);
                break;
            case PE_IndicatorSpinUp:
            case PE_IndicatorSpinDown:
                draw_half_spinner(*painter, option->rect, paint, element == PE_IndicatorSpinUp);
                break;
            case PE_FrameTabBarBase:
                painter->fillRect(QRect(0, widget ? widget->height() - 1 : 0, option->rect.right() + 1, 1),
                                  paint.border());
                break;
            case PE_IndicatorItemViewItemCheck:
            case PE_IndicatorCheckBox:
                draw_check(*painter, *option, paint);
                break;
            case PE_IndicatorRadioButton:
                draw_radio(*painter, *option, paint);
                break;
            case PE_FrameGroupBox: {
                const int title =
                    std::max(kIndicator, option->fontMetrics.height()) + 3;  // as the base has it
                box(*painter, option->rect.adjusted(0, title - option->rect.top(), 0, 0), Qt::transparent,
                    mixed(paint.panel, paint.text, 0.16));
                break;
            }
            case PE_Frame:
                draw_frame(*painter, option->rect, paint.focused ? paint.accent : paint.border());
                break;
            case PE_FrameFocusRect:
                // Around the words of a box or a radio button. Push buttons and fields draw theirs, rows of
                // lists are marked by their colour.
                if (qobject_cast<const QCheckBox*>(widget) || qobject_cast<const QRadioButton*>(widget))
                    ring(*painter, option->rect, paint, kRound - 1);
                break;
            default:
                painter->restore();
                return QProxyStyle::drawPrimitive(element, option, painter, widget);
        }
        painter->restore();
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
        if (element == CE_TabBarTabShape) return draw_tab(*painter, *option);
        if (element == CE_ProgressBar)
            return draw_progress(*painter, static_cast<const QStyleOptionProgressBar&>(*option));
        const auto* button =
            element == CE_PushButtonLabel ? qstyleoption_cast<const QStyleOptionButton*>(option) : nullptr;
        if (!button || !(button->features & QStyleOptionButton::DefaultButton))
            return QProxyStyle::drawControl(element, option, painter, widget);
        QStyleOptionButton on_accent = *button;
        on_accent.palette.setColor(QPalette::ButtonText, Paint(*option).on_full());
        QProxyStyle::drawControl(element, &on_accent, painter, widget);
    }

    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override {
        const Paint paint(*option);
        if (control == CC_ComboBox) {
            const auto& combo = static_cast<const QStyleOptionComboBox&>(*option);
            painter->save();
            box(*painter, option->rect, combo.editable ? paint.field() : paint.button(), paint.border());
            if (paint.focused) ring(*painter, option->rect, paint);
            chevron(*painter, proxy()->subControlRect(control, option, SC_ComboBoxArrow, widget),
                    paint.enabled ? paint.text : paint.border());
            painter->restore();
        } else if (control == CC_Slider) {
            draw_slider(*painter, static_cast<const QStyleOptionSlider&>(*option),
                        proxy()->subControlRect(control, option, SC_SliderHandle, widget));
        } else if (control == CC_SpinBox) {
            painter->save();
            box(*painter, option->rect, paint.field(), paint.border());
            if (paint.focused) ring(*painter, option->rect, paint);
            const auto& spin = static_cast<const QStyleOptionSpinBox&>(*option);
            for (const bool up : {true, false}) {
                const SubControl part = up ? SC_SpinBoxUp : SC_SpinBoxDown;
                const bool can = spin.stepEnabled &
                                 (up ? QAbstractSpinBox::StepUpEnabled : QAbstractSpinBox::StepDownEnabled);
                chevron(*painter, proxy()->subControlRect(control, option, part, widget),
                        paint.enabled && can ? paint.text : paint.border(), up);
            }
            painter->restore();
        } else {
            QProxyStyle::drawComplexControl(control, option, painter, widget);
        }
    }

    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                           const QWidget* widget) const override {
        const QSize usual = QProxyStyle::sizeFromContents(type, option, size, widget);
        const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
        if (type == CT_PushButton && button && button->text.isEmpty())
            return size + QSize(14, 10);  // a picture
        if (type == CT_TabBarTab) return usual + QSize(4, 6);
        if (type == CT_PushButton) return {std::max(usual.width() + 8, 84), usual.height() + 4};
        if (type == CT_LineEdit || type == CT_ComboBox || type == CT_SpinBox) return usual + QSize(0, 4);
        return usual;
    }

private:
    static void draw_half_spinner(QPainter& painter, const QRectF& half, const Paint& paint, bool up) {
        painter.setClipRect(half);
        box(painter, half.adjusted(0, up ? 0 : -half.height(), 0, up ? half.height() : 0), paint.button(),
            paint.border());
        chevron(painter, half.translated(0, up ? 1 : -1), paint.enabled ? paint.text : paint.border(), up);
    }

    static void draw_slider(QPainter& painter, const QStyleOptionSlider& slider, const QRectF& handle) {
        constexpr double kThick = 4;
        const Paint paint(slider);
        const QRectF whole = QRectF(slider.rect).adjusted(kThick, kThick, -kThick, -kThick);
        const QPointF knob = handle.center();
        const bool across = slider.orientation == Qt::Horizontal;
        const QPointF least = across ? QPointF(whole.left(), knob.y()) : QPointF(knob.x(), whole.bottom());
        const QPointF most = across ? QPointF(whole.right(), knob.y()) : QPointF(knob.x(), whole.top());
        painter.save();
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QPen(mixed(paint.panel, paint.text, 0.2), kThick, Qt::SolidLine, Qt::RoundCap));
        painter.drawLine(least, most);
        painter.setPen(QPen(paint.full(), kThick, Qt::SolidLine, Qt::RoundCap));
        painter.drawLine(least, knob);
        const double round = std::min(handle.width(), handle.height()) / 2;
        box(painter, handle, paint.focused ? paint.on_full() : paint.full(), paint.full(), round);
        if (paint.focused) ring(painter, handle, paint, round);
        painter.restore();
    }

    // The one in front stands on a bar.
    static void draw_tab(QPainter& painter, const QStyleOption& option) {
        const Paint paint(option);
        const bool front = option.state & State_Selected;
        painter.save();
        if (paint.hovered) painter.fillRect(option.rect, mixed(paint.panel, paint.text, 0.06));
        painter.fillRect(option.rect.adjusted(0, option.rect.height() - (front ? 3 : 1), 0, 0),
                         front ? paint.full() : paint.border());
        if (paint.focused) ring(painter, option.rect.adjusted(1, 1, -1, -4), paint);
        painter.restore();
    }

    // With equal bounds, nobody knows how far the work is: the bar stays empty.
    static void draw_progress(QPainter& painter, const QStyleOptionProgressBar& bar) {
        constexpr double kThick = 8;
        const Paint paint(bar);
        const QColor groove = mixed(paint.panel, paint.text, 0.16);
        QRectF place(bar.rect);
        painter.save();
        if (!(bar.state & State_Horizontal)) {  // it fills from below
            painter.translate(place.bottomLeft());
            painter.rotate(-90);
            place = {0, 0, place.height(), place.width()};
        }
        QRectF rect(place.left(), place.center().y() - kThick / 2, place.width(), kThick);
        box(painter, rect, groove, groove, kThick / 2);
        if (bar.progress > bar.minimum && bar.maximum > bar.minimum) {
            rect.setWidth(std::max(kThick, rect.width() * (double(bar.progress) - bar.minimum) /
                                               (double(bar.maximum) - bar.minimum)));
            box(painter, rect, paint.full(), paint.full(), kThick / 2);
        }
        painter.restore();
    }

    static void draw_check(QPainter& painter, const QStyleOption& option, const Paint& paint) {
        const QRectF rect(option.rect);
        const bool on = option.state & State_On, neither = option.state & State_NoChange;
        if (on || neither)
            box(painter, rect, paint.full(), paint.full(), kRound - 1);
        else
            box(painter, rect, paint.field(), paint.border(), kRound - 1);
        painter.setPen(QPen(paint.on_full(), 2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        const auto at = [&](double x, double y) {
            return rect.topLeft() + QPointF(x * rect.width(), y * rect.height());
        };
        if (on) painter.drawPolyline(QPolygonF({at(0.26, 0.52), at(0.43, 0.7), at(0.75, 0.32)}));
        if (neither) painter.drawLine(at(0.28, 0.5), at(0.72, 0.5));
    }

    static void draw_radio(QPainter& painter, const QStyleOption& option, const Paint& paint) {
        const QRectF rect(option.rect);
        const bool on = option.state & State_On;
        const double round = rect.width() / 2;
        box(painter, rect, on ? paint.full() : paint.field(), on ? paint.full() : paint.border(), round);
        if (on) {
            painter.setPen(Qt::NoPen);
            painter.setBrush(paint.on_full());
            painter.drawEllipse(rect.center(), rect.width() * 0.2, rect.height() * 0.2);
        }
    }
};

}  // namespace

QStyle* make_control_style() { return new ControlStyle; }

}  // namespace platform
