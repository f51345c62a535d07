/*
 * Lays a translucent black over the owner's area and centres the content on it. The owner's place
 * and size are read once, during initUi().
 */
#include "widgets/frames/DlgModalBase.h"

#include "widgets/frames/Translucency.h"

#include <QFrame>
#include <QVBoxLayout>

void DimmedDialog::initUi(QWidget *content)
{
    setWindowFlags(Qt::Tool | Qt::FramelessWindowHint);
    makeTranslucent(this);
    if (const QWidget *owner = parentWidget()) {
        move(owner->mapToGlobal({0, 0}));
        resize(owner->size());
    }

    auto *background = new QFrame(this);
    background->setObjectName("fm_BackgroundBase");
    // QLabel and other classes derive from QFrame, so without the object name the black would also
    // colour such widgets within the content.
    background->setStyleSheet("QFrame#fm_BackgroundBase{\n\tbackground:rgba(0, 0, 0, 122);\n}");

    auto *inner = new QVBoxLayout(background);
    inner->setContentsMargins(0, 0, 0, 0);
    inner->addWidget(content, 0, Qt::AlignCenter);

    auto *outer = new QVBoxLayout(this);
    outer->setContentsMargins(0, 0, 0, 0);
    outer->addWidget(background);
}
