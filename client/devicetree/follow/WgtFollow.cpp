#include "WgtFollow.h"

#include "core/QvCore.h"
#include "devicetree/follow/DelegateFollow.h"
#include "devicetree/follow/FollowDelegateBase.h"
#include "devicetree/follow/FollowMenus.h"
#include "widgets/FormParts.h"

WgtFollow::WgtFollow(QWidget *parent)
    : QWidget(parent)
    , m_pFollowFeaturePopup(new WgtPopup<PopupFollowFeature>(this, 5))
    , m_pFollowMenuPopup(new WgtPopup<WgtFollowMune>(this, 0))
{
    auto *tree = form::named<FollowDelegateBase>("treeView_Follow", this);
    form::column(this, 0, {6, 6, 0, 6})->addWidget(tree);

    connect(tree->GetDelegate(), &DelegateFollow::signalShowRightBtnMune, this,
            [this](const QModelIndex &index, QPoint point) {
                m_pFollowMenuPopup->content()->SetIndex(index, index.model());
                showInsideScreen(m_pFollowMenuPopup, mapToGlobal(point) + QPoint(5, 0));
            });
    connect(QvCore::GetInstance(), &QvCore::signalLogout, m_pFollowMenuPopup, &QWidget::close);
}
