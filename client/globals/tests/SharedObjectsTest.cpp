/*
 * Follows the shared pictures through their life: absent at first, present with known sizes after
 * load, absent again after releaseSharedObjects.
 */
#include <globals/SharedObjects.h>

#include <gtest/gtest.h>

TEST(SharedObjects, HavePicturesUntilTheyAreReleased)
{
    // A reference, not a copy, so the later checks see what load and release change.
    const SharedPictures &pictures = g_sharedPictures;
    EXPECT_FALSE(pictures.camera);

    g_sharedPictures.load();
    EXPECT_EQ(pictures.camera->size(), QSize(13, 15));
    EXPECT_EQ(pictures.gateway->size(), QSize(37, 15));
    EXPECT_EQ(pictures.moveDown->size(), QSize(20, 20));
    EXPECT_EQ(pictures.dragged->size(), QSize(160, 90));
    EXPECT_EQ(pictures.models.size(), 5u);
    for (const auto &[model, picture] : pictures.models)
        EXPECT_FALSE(picture->isNull()) << model.toStdString();

    releaseSharedObjects();
    EXPECT_FALSE(pictures.camera);
    EXPECT_TRUE(pictures.models.empty());
}
