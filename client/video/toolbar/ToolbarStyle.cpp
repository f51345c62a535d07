/*
 * Builds the toolbar's style sheet as one string and measures texts for the layout. Small helpers
 * each return the text of a rule, and styleSheet() joins them behind the base styles in an order
 * that decides which picture wins. Rules find a button by its object name or by its "look"
 * property, so the names and looks set where the buttons are created must match those here.
 */
#include "ToolbarStyle.h"

#include <QApplication>
#include <QFontMetrics>

namespace {

// Each border width repeats the cut made for that look: 8 and 20 for "dropDown", 22 and 6 for
// "command", 6 and 6 for "page". Change both together, or the ends of the image are distorted. The
// font sizes must equal those with which the texts are measured.
constexpr auto baseStyles = R"(
WgtVideoControl, QWidget#widgetControl, QFrame#frame { background: #F2F4F7; border: none; }
QLabel#deviceName, QLabel#lab_PollingInternal { font: 12px "Microsoft YaHei"; color: #3D5266; }
QPushButton[look] { font: 14px "Microsoft YaHei"; color: #3D5266; border: none; outline: none; padding: 0; }
QPushButton[look]:disabled { color: rgba(61, 82, 102, 125); }
QPushButton[look="action"] {
    font-size: 12px; text-align: bottom; padding-bottom: 18px;
    background-color: transparent; background-repeat: no-repeat; background-position: top center;
}
QPushButton[look="mode"] { font-size: 12px; }
QPushButton[look="mode"]:checked { color: #FFFFFF; }
QPushButton[look="dropDown"] { border-width: 0 20px 0 8px; text-align: left; }
QPushButton[look="command"] { border-width: 0 6px 0 22px; }
QPushButton[look="page"] { border-width: 0 6px 0 6px; }
)";

// Cuts the image of a wider button, so that only its middle stretches. The cuts count pixels of the image, of which Qt
// takes the one with double resolution where it can.
QString cuts(int left, int right)
{
    const int resolution = qApp->devicePixelRatio() > 1 ? 2 : 1;
    // The order is top, right, bottom, left, so the right cut comes first. cuts(8, 20) gives "0 20
    // 0 8", and "0 40 0 16" on a screen with double resolution.
    return QString("0 %1 0 %2").arg(right * resolution).arg(left * resolution);
}

QString url(const QString &image)
{
    return "url(:/VideoCtr/Assets/Image/VideoCtr/" + image + ".svg)";
}

QString background(const QString &selector, const QString &image)
{
    return selector + " { background-image: " + url(image) + "; }\n";
}

QString border(const QString &selector, const QString &image, const QString &cut = {})
{
    // Without a cut the whole image is stretched over the button, which suits buttons of the
    // image's own proportions.
    return selector + " { border-image: " + url(image) + ' ' + cut + "; }\n";
}

QString actionButton(const QString &selector, const QString &image)
{
    // Of rules with equal weight the last one wins. The disabled picture therefore comes last and
    // also holds under the pointer.
    return background(selector, image + "_nor") + background(selector + ":hover", image + "_press") +
           background(selector + ":disabled", image + "_dis");
}

QString wideButton(const QString &selector, const QString &image, const QString &cut)
{
    return border(selector, image + "_nor", cut) + border(selector + ":hover", image + "_press", cut) +
           border(selector + ":disabled", image + "_dis", cut);
}

} // namespace

namespace toolbar {

QString iconButtonStyle(const QString &selector, const QString &image)
{
    // There is no picture for the disabled state, so such a button looks the same when disabled.
    return border(selector, image + "_nor") + border(selector + ":hover", image + "_press");
}

QString styleSheet()
{
    const QString dropDown = R"(QPushButton[look="dropDown"])";
    const QString dropDownCuts = cuts(8, 20), commandCuts = cuts(22, 6), pageCuts = cuts(6, 6);
    // "#m_btnPlayBack:checked" must follow the plain ":hover" rule of the same button, which
    // weighs as much and would otherwise show "Pause" on a checked button. In the same way
    // "Call_wait" wins on #moreBtn when isTalking and isStarting are both true. Qt does not
    // reapply rules when such a property changes, so whoever sets one has to polish the widget
    // again.
    return baseStyles + (QStringList{
                             actionButton("#m_btnStopSingle", "Stop"),
                             actionButton("#m_btnPlayBack", "Pause"),
                             actionButton("#m_btnPlayBack:checked", "Play"),
                             actionButton("#pBtn_ScreenShot", "Screenshot"),
                             actionButton("#pBtn_Record", "Video"),
                             actionButton("#pBtn_Volume", "Volume"),
                             actionButton("#pBtn_Talk", "Call"),
                             actionButton("#pBtn_Download", "Download"),
                             actionButton("#pBtn_Message", "Alarm"),
                             actionButton("#pBtn_Intellect", "Intelligence"),
                             actionButton("#m_btnFocusZoom", "Focus"),
                             actionButton("#pBtn_CancelAlarm", "PinControl"),
                             actionButton("#pBtn_Ptz", "Yuntai"),
                             actionButton("#moreBtn", "MoreButton"),

                             // After the others: also under the pointer they tell what is on.
                             background("#pBtn_Record:checked:enabled", "Video_ing"),
                             background("#pBtn_Talk:checked:enabled", "Call_ing"),
                             background("#pBtn_Talk[isStarting=\"true\"]:checked:enabled", "Call_wait"),
                             background("#moreBtn[isTalking=\"true\"]", "Call_ing"),
                             background("#moreBtn[isStarting=\"true\"]", "Call_wait"),

                             border("#pBtn_Live", "Live_nor"),
                             border("#pBtn_Live:checked", "Live_press"),
                             border("#pBtn_Playback", "Playback_nor"),
                             border("#pBtn_Playback:checked", "Playback_press"),
                             border(dropDown, "DropDownBox_nor", dropDownCuts),
                             border(dropDown + ":hover, " + dropDown + ":pressed", "DropDownBox_press", dropDownCuts),

                             wideButton(R"(QPushButton[look="page"])", "Page", pageCuts),
                             wideButton("#m_btnStopPlay", "StopAll", commandCuts),
                             wideButton("#pBtn_StopPolling", "StopRound", commandCuts),
                             wideButton("#pBtn_SwitchPolling", "PauseRound", commandCuts),
                             wideButton("#pBtn_SwitchPolling:checked", "StartRound", commandCuts),
                             iconButtonStyle("#pBtn_Zoom", "FullScreen"),
                             iconButtonStyle("#pBtn_Split", "Split"),
                         })
                            .join(QString());
}

int textWidth(const QStringList &texts, int pixelSize)
{
    // The family is the one in the base styles, and the size is in pixels like theirs. Otherwise
    // the measured width would not fit the drawn text.
    QFont font("Microsoft YaHei");
    font.setPixelSize(pixelSize);
    // Stays 0 for an empty list, so a button without texts keeps its basic width.
    int width = 0;
    for (const QString &text : texts)
        width = std::max(width, QFontMetrics(font).horizontalAdvance(text));
    return width;
}

} // namespace toolbar
