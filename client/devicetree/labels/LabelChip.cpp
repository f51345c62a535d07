#include "LabelChip.h"

#include "globals/ScreenPixels.h"
#include "widgets/FormParts.h"

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <QVariant>

namespace {

constexpr int cornerRoom = 8; // for the part of the button that lies outside the name
constexpr int spacing = 5;

const char styleSheetText[] = R"(
QLabel { font-size: 12px; color: #26A5FF; background: #F5F8FA; border: 1px solid #26A5FF; border-radius: 2px; }
#pBtn { border: none; padding: 0; image: url(:/DevLabel/Assets/Image/DevLabel/icon_delete.svg); background: transparent; }
)";

} // namespace

LabelChip::LabelChip(const QString &name, int labelId, QWidget *parent)
    : QFrame(parent), m_name(name), m_box(form::named<QCheckBox>("checkBox_Label", this))
{
    setObjectName("chip_" + name);
    setStyleSheet(styleSheetText);
    setLabelId(labelId);
    m_box->setFixedSize(14, 14);

    auto *text = new QLabel(name, this);
    text->setTextFormat(Qt::PlainText);
    text->setAlignment(Qt::AlignCenter);
    text->ensurePolished();
    text->setFixedSize(text->fontMetrics().boundingRect(name).width() + 13, rowHeight - cornerRoom);

    auto *row = form::row(this, spacing, {0, cornerRoom, cornerRoom, 0});
    row->addWidget(m_box);
    row->addWidget(text);
    setFixedSize(m_box->width() + spacing + text->width() + cornerRoom, rowHeight);

    auto *remove = form::named<QPushButton>("pBtn", this);
    remove->setFixedSize(sizeInUnits(QPixmap(":/DevLabel/Assets/Image/DevLabel/icon_delete.svg")));
    remove->move(width() - remove->width(), 0);
    connect(remove, &QPushButton::clicked, this, &LabelChip::deleteClicked);
}

int LabelChip::labelId() const
{
    return m_box->property("labelId").toInt();
}

void LabelChip::setLabelId(int id)
{
    m_box->setProperty("labelId", id);
}
