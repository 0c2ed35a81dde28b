#include "engine/graphics/display/display_list.h"

#include <QImage>
#include <QPainter>
#include <QPainterPath>
#include <QRawFont>

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/paths/curves.h"
#include "platform/drawing/fonts.h"
#include "platform/drawing/images.h"
#include "platform/files/resources.h"
#include "support/bench.h"

namespace {

// A page of 20,000 objects: noteheads with stems, a beam and a slur for every eighth one.
constexpr int kNotes = 9000, kInRow = 100, kGroup = 8;
constexpr int kWidth = 1300, kHeight = 1500;
constexpr uint8_t kHead = 0xCF;
constexpr double kDots = 0.25;  // for each OVPU

QPointF note(int i) { return {50. * (i % kInRow) + 40, 5800 - 70. * (i / kInRow) - 6 * (i % 4)}; }

void draw_page() {
    EGraphicsContext& context = GetGraphicsContext();
    context.ResetGraphicsContext();
    setfont(kFontNoteheads);
    context.CreateOrvenaPen(kPenWithDocument, OVPU(4));
    for (int i = 0; i < kNotes; ++i) {
        const float x = float(note(i).x()), y = float(note(i).y());
        {
            const OBJECT_MARKER_ADDER mark(DLOBJ_ENTRY);
            context.EGC_Char(kHead, x, y);
        }
        {
            const OBJECT_MARKER_ADDER mark(DLOBJ_ENTRY);
            context.EGC_Stem(x, y, y - 50);
        }
        if (i % kGroup) continue;
        {
            const OBJECT_MARKER_ADDER mark(DLOBJ_ENTRY);
            context.EGC_Beam(x, y - 38, x + 350, y - 44, OVPU(12), kPenCentred, kPenCentred);
        }
        const OBJECT_MARKER_ADDER mark(DLOBJ_SHAPE_SEGMENT);
        const DPOINT arch[] = {{x, y + 10}, {x + 100, y + 30}, {x + 250, y + 30}, {x + 350, y + 10}};
        context.EGC_Curve(arch);
        context.EGC_Curve(arch);
    }
}

platform::Image& image() {
    static platform::Image picture(kWidth, kHeight);
    return picture;
}

DISPLIST& recorded() {
    static DISPLIST list;
    if (list.GetDispListSize() == 0) {
        platform::Canvas nowhere;
        const PaintScope paint(nowhere, 100);
        list.StartRecording(10000);
        draw_page();
        list.StopRecording();
    }
    return list;
}

// What a window shows of the page when one scrolls: a hundredth of it.
constexpr platform::Rect kStrip{400, 700, 530, 850};

void play(const platform::Rect& clip, int percent) {
    DISPLIST& list = recorded();
    image().fill(platform::kWhite);
    platform::Canvas canvas(image());
    canvas.clip(clip);
    const PaintScope paint(canvas, float(percent));
    GState::CurGState.SetPageTop(HUNIT(kHeight * percent / 100));
    list.PlayDisplayList(percent * 100);
}

// One step of a drag: the note goes on by a dot, then the page without it and the note are painted there.
void drag() {
    DISPLIST& list = recorded();
    static const uint32_t note = [&list] {
        std::vector<uint32_t> ids;
        list.GetObjectIDList(0, 0, ids);
        return ids[ids.size() / 2];
    }();
    static int step = 0;
    list.SelectObject(note);
    platform::Canvas canvas(image());
    canvas.clip({400, 700, 430, 730});
    const PaintScope paint(canvas, 100);
    GState::CurGState.SetPageTop(HUNIT(kHeight));
    list.OffsetObject(note, DUNIT(++step % 20 < 10 ? 1 : -1), 0);
    list.PlayDisplayList(10000, PDL_UNSELECTED);
    list.PlayDisplayList(10000, PDL_SELECTED);
    list.DeselectObject(0);
}

QPointF place(QPointF p) { return {p.x() * kDots, kHeight - p.y() * kDots}; }

// The notes whose group reaches into the clip, found beforehand.
std::vector<int> notes_in(const platform::Rect& clip) {
    std::vector<int> all;
    for (int i = 0; i < kNotes; ++i) {
        const QPointF first = place(note(i - i % kGroup));
        if (first.x() < clip.right && first.x() + 95 > clip.left && first.y() + 15 > clip.top &&
            first.y() - 10 < clip.bottom)
            all.push_back(i);
    }
    return all;
}

void paint_bare(const std::vector<int>& notes, const platform::Rect& clip, int percent) {
    static const QPainterPath head = [] {
        const std::string_view file = platform::resource(platform::kFontResources, platform::kMusicFont);
        const QRawFont font(QByteArray(file.data(), qsizetype(file.size())), 24, QFont::PreferNoHinting);
        return font.pathForGlyph(font.glyphIndexesForString(QChar(0xF000 + kHead))[0]);
    }();
    static QImage picture(kWidth, kHeight, QImage::Format_ARGB32_Premultiplied);
    picture.fill(Qt::white);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setClipRect(QRectF(clip.left, clip.top, clip.width(), clip.height()));
    painter.setPen(QPen(Qt::black, 1, Qt::SolidLine, Qt::FlatCap));
    const QTransform zoom = QTransform::fromScale(percent / 100., percent / 100.);
    for (const int i : notes) {
        const QPointF at = note(i), dots = place(at);
        painter.setTransform(QTransform::fromTranslate(dots.x(), dots.y()) * zoom);
        painter.fillPath(head, Qt::black);
        painter.setTransform(zoom);
        painter.drawLine(dots, place(at - QPointF(0, 50)));
        if (i % kGroup) continue;
        QPainterPath beam(place(at + QPointF(0, -38)));
        beam.lineTo(place(at + QPointF(350, -44)));
        beam.lineTo(place(at + QPointF(350, -56)));
        beam.lineTo(place(at + QPointF(0, -50)));
        beam.closeSubpath();
        painter.fillPath(beam, Qt::black);
        for (int curve = 0; curve < 2; ++curve) {
            QPainterPath arch(place(at + QPointF(0, 10)));
            arch.cubicTo(place(at + QPointF(100, 30)), place(at + QPointF(250, 30)),
                         place(at + QPointF(350, 10)));
            painter.strokePath(arch, painter.pen());
        }
    }
}

void compare(const std::string& name, const platform::Rect& clip, int percent = 100) {
    bench::compare(
        "display list: " + name, [=] { play(clip, percent); },
        [=, notes = notes_in(clip)] { paint_bare(notes, clip, percent); }, 1.5);
}

}  // namespace

BENCHES {
    compare("a page of 20,000 objects", {0, 0, kWidth, kHeight});
    compare("the same at another zoom", {0, 0, kWidth, kHeight}, 70);
    compare("a hundredth of it", kStrip);
    bench::measure("display list: a step of a drag on that page", drag, 2);
}
