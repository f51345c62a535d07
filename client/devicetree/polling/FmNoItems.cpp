/*
 * Lays out the placeholder for an empty list and passes the button's click on as signalAddAction,
 * so the owner decides what adding means. The texts begin as those for polling tasks, and setTexts
 * replaces them for other lists.
 */
#include "FmNoItems.h"

#include "widgets/FormParts.h"

#include <QLabel>
#include <QPushButton>

namespace {

// The # selectors match object names set in the constructor; a name changed in one place only
// loses its style without an error.
const char styleSheetText[] = R"(
FmNoItems { background: #FFFFFF; border: none; }
#lab_Pic { border-image: url(:/Orvane/Assets/Image/HomeMenu/poll_nodevice.png); }
#lab_Desc { font-size: 14px; color: #666666; }
#pBtn_Add { background: #26A5FF; border: none; border-radius: 18px; color: #FFFFFF; font-size: 14px; padding: 6px; }
#pBtn_Add:hover { background: #52B8FF; }
#pBtn_Add:pressed { background: #0093E5; }
)";

} // namespace

FmNoItems::FmNoItems(QWidget *parent)
    : QFrame(parent)
    , m_description(form::named<QLabel>("lab_Desc", tr("You have not add polling task"), this))
    , m_add(form::named<QPushButton>("pBtn_Add", tr("Add"), this))
{
    setObjectName("FmNoItems");
    setStyleSheet(styleSheetText);
    auto *image = form::named<QLabel>("lab_Pic", this);
    image->setFixedSize(180, 198);
    m_description->setAlignment(Qt::AlignCenter);
    m_description->setWordWrap(true);
    // The height is twice the 18px radius in the style sheet, which makes the ends round.
    m_add->setFixedSize(160, 36);
    connect(m_add, &QPushButton::clicked, this, &FmNoItems::signalAddAction);

    auto *column = form::column(this, 16, {0, 120, 0, 0});
    column->addWidget(image, 0, Qt::AlignHCenter);
    column->addWidget(m_description);
    column->addWidget(m_add, 0, Qt::AlignHCenter);
    // Takes the spare height, so the content stays at the top.
    column->addStretch();
}

void FmNoItems::setTexts(const QString &description, const QString &buttonText)
{
    m_description->setText(description);
    m_add->setText(buttonText);
}
