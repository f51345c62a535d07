/*
 * Adjusts Fusion in three ways: colours, sizes and behaviour. The drawing overrides send buttons,
 * framed line edits and combo boxes to a shared box routine and leave almost everything else to
 * the base style. The size and rectangle overrides belong together, because the space that one
 * adds around a text is what the others take away again. polish(), which Qt calls for widgets
 * before they are shown, also attaches helpers to input fields and makes the style an event filter
 * of popups.
 */
#include "widgets/theme/ClientStyle.h"

#include "widgets/controls/SingleLineValidator.h"
#include "widgets/controls/TimeTyping.h"

#include <QAbstractSpinBox>
#include <QComboBox>
#include <QKeyEvent>
#include <QPainter>
#include <QStyleOption>
#include <QStyledItemDelegate>

namespace {

const QColor accent("#26A5FF"), accentLight("#8FD0FF"), pressed("#E3F3FF");
const QColor ink("#2B3A4A"), mist("#ADB9C7"), line("#D0D9E4"), soft("#F5F8FB");

constexpr int controlHeight = 30;
constexpr int rowHeight = 26;
constexpr int textIndent = 5;

// Tells line edits with a frame from those without one, which get neither box nor extra space. The
// cast gives null for a missing option or one of another type, and that counts as no frame.
bool hasFrame(const QStyleOption *option)
{
    const auto *frame = qstyleoption_cast<const QStyleOptionFrame *>(option);
    return frame && frame->lineWidth > 0;
}

void drawBox(QPainter *painter, const QStyleOption *option, const QColor &fill, bool active)
{
    const bool enabled = option->state & QStyle::State_Enabled;
    const bool hovered = option->state & QStyle::State_MouseOver;
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    // The order sets the priority: a disabled box stays grey even under the mouse, and an active
    // one keeps the full accent when hovered.
    painter->setPen(!enabled ? line : active ? accent : hovered ? accentLight : line);
    painter->setBrush(enabled ? fill : soft);
    // A pen one pixel wide is centred on its path. Moving the path inwards by half a pixel puts it
    // on whole pixels: for a width of 100 it runs from 0.5 to 99.5 and covers the first and the
    // last column, without blur.
    painter->drawRoundedRect(QRectF(option->rect).adjusted(0.5, 0.5, -0.5, -0.5), 4, 4);
    painter->restore();
}

void drawField(QPainter *painter, const QStyleOption *option)
{
    drawBox(painter, option, option->palette.color(QPalette::Base), option->state & QStyle::State_HasFocus);
}

void drawButton(QPainter *painter, const QStyleOption *option)
{
    const bool down = option->state & (QStyle::State_Sunken | QStyle::State_On);
    // Focus after a mouse click leaves the button plain. The accent shows when focus was moved by
    // the keyboard, which makes up for the focus rectangle that drawPrimitive() leaves out.
    const bool reachedByTab =
        option->state & QStyle::State_HasFocus && option->state & QStyle::State_KeyboardFocusChange;
    drawBox(painter, option, down ? pressed : option->palette.color(QPalette::Button), down || reachedByTab);
}

} // namespace

ClientStyle::ClientStyle() : QProxyStyle("Fusion") {}

QPalette ClientStyle::standardPalette() const
{
    QPalette palette(Qt::white, Qt::white);
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        // Sets the colour for all groups, including the disabled one, so the disabled colour has
        // to follow it.
        palette.setColor(role, ink);
        palette.setColor(QPalette::Disabled, role, mist);
    }
    for (const auto role : {QPalette::Mid, QPalette::Dark})
        palette.setColor(role, line);
    palette.setColor(QPalette::AlternateBase, soft);
    palette.setColor(QPalette::Highlight, accent);
    palette.setColor(QPalette::HighlightedText, Qt::white);
    palette.setColor(QPalette::Link, accent);
    return palette;
}

// A combo box's own delegate ignores the style's row height. Input fields get their helpers here since all of them
// pass.
void ClientStyle::polish(QWidget *widget)
{
    QProxyStyle::polish(widget);
    // Replaces the default delegate and keeps one that a page has set. It is known by its class
    // name because that class is private to Qt. The box owns the new one, and a second polish
    // finds nothing to replace.
    if (auto *box = qobject_cast<QComboBox *>(widget); box && box->itemDelegate()->inherits("QComboBoxDelegate"))
        box->setItemDelegate(new QStyledItemDelegate(box));
    // A spin box has a line edit inside, which is left out here. Date and time fields are spin
    // boxes too and get their helper as a whole below.
    if (auto *field = qobject_cast<QLineEdit *>(widget); field && !qobject_cast<QAbstractSpinBox *>(field->parent()))
        SingleLineValidator::installOn(field);
    if (auto *field = qobject_cast<QDateTimeEdit *>(widget))
        TimeTyping::installOn(field);
    // Polishing may happen repeatedly, but Qt keeps a filter object just once per widget.
    if (widget->windowType() == Qt::Popup)
        widget->installEventFilter(this);
}

// Qt offers keys that are meant for a drop-down list to the shortcuts of the window below it first. Without this,
// Escape would close the dialog and not the list.
bool ClientStyle::eventFilter(QObject *, QEvent *event)
{
    // Accepting this event tells Qt to deliver Escape as a normal key press to the popup and to
    // start no shortcut. Other keys pass unchanged.
    const bool isEscape =
        event->type() == QEvent::ShortcutOverride && static_cast<QKeyEvent *>(event)->key() == Qt::Key_Escape;
    if (isEscape)
        event->accept();
    return isEscape;
}

int ClientStyle::styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget,
                           QStyleHintReturn *data) const
{
    switch (hint) {
    case SH_ComboBox_Popup: // a list below the box, not a menu over it
    case SH_DialogButtonBox_ButtonsHaveIcons:
    case SH_EtchDisabledText:
    case SH_UnderlineShortcut:
    case SH_ItemView_ActivateItemOnSingleClick: // or a calendar would close before a time is chosen
        return false;
    default:
        return QProxyStyle::styleHint(hint, option, widget, data);
    }
}

QSize ClientStyle::sizeFromContents(ContentsType type, const QStyleOption *option, const QSize &contents,
                                    const QWidget *widget) const
{
    const QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
    const auto *button = qstyleoption_cast<const QStyleOptionButton *>(option);
    // Buttons without text, such as icon buttons, keep the base size. With text, 28 pixels give 14
    // on each side: contents 40 wide make a button at least 68 by 30.
    if (type == CT_PushButton && button && !button->text.isEmpty())
        return size.expandedTo({contents.width() + 28, controlHeight});
    // Adds 5 pixels on each side: 90 by 24 becomes 100 by 30. The 0 in expandedTo() leaves the
    // width as it is.
    if (type == CT_ComboBox || (type == CT_LineEdit && hasFrame(option)))
        return (size + QSize(2 * textIndent, 0)).expandedTo({0, controlHeight});
    if (type == CT_ItemViewItem)
        return size.expandedTo({0, rowHeight});
    return size;
}

QRect ClientStyle::subElementRect(SubElement element, const QStyleOption *option, const QWidget *widget) const
{
    const QRect rect = QProxyStyle::subElementRect(element, option, widget);
    // Takes off the same 10 pixels under the same condition as sizeFromContents(). If the two
    // differed, texts would be cut off or frameless fields indented.
    return element == SE_LineEditContents && hasFrame(option) ? rect.adjusted(textIndent, 0, -textIndent, 0) : rect;
}

QRect ClientStyle::subControlRect(ComplexControl control, const QStyleOptionComplex *option, SubControl part,
                                  const QWidget *widget) const
{
    const QRect rect = QProxyStyle::subControlRect(control, option, part, widget);
    const bool isText = control == CC_ComboBox && part == SC_ComboBoxEditField;
    // Moves only the left edge, as the right one borders on the arrow's area.
    return isText ? rect.adjusted(textIndent, 0, 0, 0) : rect;
}

// Line edits without a frame fall through to the base style. A focus rectangle matches no branch,
// so nothing is drawn for it.
void ClientStyle::drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
                                const QWidget *widget) const
{
    if (element == PE_PanelButtonCommand)
        drawButton(painter, option);
    else if (element == PE_PanelLineEdit && hasFrame(option))
        drawField(painter, option);
    else if (element != PE_FrameFocusRect)
        QProxyStyle::drawPrimitive(element, option, painter, widget);
}

// The arrow comes from the style sheet.
void ClientStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex *option, QPainter *painter,
                                     const QWidget *widget) const
{
    // Paints the box alone. QComboBox draws its current text in a separate step afterwards.
    if (control == CC_ComboBox)
        drawField(painter, option);
    else
        QProxyStyle::drawComplexControl(control, option, painter, widget);
}
