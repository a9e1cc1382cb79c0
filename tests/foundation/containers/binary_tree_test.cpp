/*
 * Checks the trees of counted texts and the cache that marks pairs of texts as white or black.
 * Every test fills a container of its own, and together they pin down what makes two entries
 * equal: case, the order within a list and the border between two texts all matter.
 */
#include "foundation/containers/binary_tree.h"

#include "foundation/containers/black_white_cache.h"

#include "support/test_runner.h"

class TBinaryTreeTest : public QObject
{
    Q_OBJECT

private slots:
    void CountsEqualItems();
    void KeepsTheOrderOfAdding();
    void KnowsListsOfTexts();
    void CacheKeepsPairsApart();
};

void TBinaryTreeTest::CountsEqualItems()
{
    const TNqStringTreeItem a("a");
    TBinTree tree;
    QVERIFY(!tree.Add(std::make_unique<TNqStringTreeItem>("a")));
    QVERIFY(tree.Add(std::make_unique<TNqStringTreeItem>("a")));
    QCOMPARE(tree.AddOrFind(std::make_unique<TNqStringTreeItem>("a")).count, 3);
    QVERIFY(!tree.Contains(TNqStringTreeItem("A")));
    // One removal takes the item out whatever its count, so after three adds the second Remove
    // finds nothing.
    QVERIFY(tree.Remove(a));
    QVERIFY(!tree.Remove(a));
    QVERIFY(!tree.Contains(a));
}

void TBinaryTreeTest::KeepsTheOrderOfAdding()
{
    TNqStringsBTree tree;
    for (const QString& text : QStringList{"d", "b", "f", "a", "c", "b"})
        tree.AddStrings({text});
    // The second b made no new entry, so the order was d, b, f, a, c and one removal leaves d, f,
    // a, c.
    QVERIFY(tree.Remove(TNqStringsBTreeItem({"b"})));
    QString texts;
    for (int i = 0; i < tree.Count(); ++i)
        texts += tree.GetItem(i).Strings(0);
    QCOMPARE(texts, "dfac");
    QVERIFY(tree.Remove(tree.GetItem(0)));
    tree.Clear();
    QCOMPARE(tree.Count(), 0);
    QVERIFY(!tree.ContainsStrings({"a"}));
}

void TBinaryTreeTest::KnowsListsOfTexts()
{
    using TItem = TNqStringsBTreeItem;
    // The signs run against dictionary order: {a} would stand before {a, b} there but compares
    // greater, and {b} compares less.
    QVERIFY(TItem({"a"}).Compare(TItem({"a", "b"})) > 0);
    QVERIFY(TItem({"b"}).Compare(TItem({"a", "b"})) < 0);
    QCOMPARE(TItem({"a", "b"}).Compare(TItem({"a", "b"})), 0);

    TNqStringsBTree tree;
    tree.AddStrings({"a", "b"});
    QVERIFY(tree.ContainsStrings({"a", "b"}));
    QVERIFY(!tree.ContainsStrings({"b", "a"}));
    QVERIFY(!tree.ContainsStrings({"a"}));
}

void TBinaryTreeTest::CacheKeepsPairsApart()
{
    TBlackWhiteCache2Strings cache;
    // Joined by a tab, this pair and the one below would give the same text, so the cache must
    // keep the border between the two parts.
    cache.AddWhite("x\ty", "z");
    QVERIFY(cache.IsWhite("x\ty", "z"));
    QVERIFY(!cache.IsWhite("x", "y\tz"));
    QVERIFY(!cache.IsBlack("x\ty", "z"));
    cache.AddBlack("x", "y\tz");
    QVERIFY(cache.IsBlack("x", "y\tz"));
}

ORVANE_TEST(TBinaryTreeTest)
#include "binary_tree_test.moc"
