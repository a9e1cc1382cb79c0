/*
 * Builds small AVI films in memory from nested RIFF chunks, saves them to a temporary folder and
 * has them read back by TAviFile, the player widget TDCAVIPlay and the sound source TAudioPlay.
 * The colour of a square tells which frame was shown, and the value of the sound bytes tells which
 * chunk they came from, so the tests can check positions without sample files. Further films are
 * spoilt on purpose, to see that they stay closed or at least do no harm.
 */
#include "interface/film/avi_player.h"

#include "support/test_runner.h"

#include <QBuffer>
#include <QPainter>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QtEndian>

namespace {

QByteArray Number(quint32 number)
{
    QByteArray bytes(4, '\0');
    qToLittleEndian(number, bytes.data());
    return bytes;
}

// The low half comes first in little-endian order: 24 is 18 00 00 00 in hexadecimal bytes, of
// which 18 00 is kept.
QByteArray Half(quint16 number) { return Number(number).first(2); }

// The size counts the data without the zero byte that pads an odd length: 3 bytes of data are
// written as size 3 followed by 4 bytes.
QByteArray Chunk(const QByteArray& id, const QByteArray& data)
{
    return id + Number(quint32(data.size())) + data + QByteArray(data.size() % 2, '\0');
}

QByteArray List(const QByteArray& type, const QByteArray& chunks) { return Chunk("LIST", type + chunks); }

// Rate divided by scale gives the frames per second. A width of 32 makes uncompressed lines of 96
// bytes, which need no padding to a multiple of 4.
struct TSampleFilm
{
    int frames = 10;
    quint32 scale = 1;
    quint32 rate = 15;
    QSize size = {32, 24};
    bool isJpeg = false;
    int soundSampleSize = 4;  // 0: without sound
};

// Frame n is white, with a square of the colour n in its middle.
QImage FrameOf(const TSampleFilm& film, int number)
{
    QImage frame(film.size, QImage::Format_RGB888);
    frame.fill(Qt::white);
    // Covers x 8 to 23 and y 8 to 15, so the point (16, 12) lies in the square and the corners
    // stay white. The painter is a temporary and has ended before the frame is returned.
    QPainter(&frame).fillRect(8, 8, 16, 8, QColor(number, 0, 0));
    return frame;
}

QByteArray PixelsOf(const QImage& frame, bool isJpeg)
{
    QBuffer buffer;
    frame.save(&buffer, isJpeg ? "JPG" : "BMP", 100);
    // Skips the 14 bytes of file header and 40 bytes of bitmap header. The pixel lines that remain
    // run from the lowest up, which fits the positive height in the stream format.
    return isJpeg ? buffer.data() : buffer.data().mid(54);
}

// The main header "avih" is left zero and no index is written, so a reader has to take size, rate
// and frame count from the stream headers and find the pictures by going through the "movi" list.
QByteArray MakeFilm(const TSampleFilm& film)
{
    const QByteArray zeros(64, '\0');
    const QByteArray pictureHeader = "vids" + zeros.first(16) + Number(film.scale) + Number(film.rate) +
                                     Number(0) + Number(quint32(film.frames)) + zeros.first(20);
    const QByteArray bitmap = Number(40) + Number(quint32(film.size.width())) +
                              Number(quint32(film.size.height())) + Half(1) + Half(24) +
                              (film.isJpeg ? QByteArray("MJPG") : Number(0)) + zeros.first(20);
    const quint32 sampleSize = quint32(film.soundSampleSize);
    // The length of the sound is left zero here; the 5000 samples that a test expects follow from
    // 10 chunks of 500.
    const QByteArray soundHeader = "auds" + zeros.first(40) + Number(sampleSize) + zeros.first(8);
    // With 4 bytes a sample this means 2 channels of 16 bits and 8000 * 4 = 32000 bytes a second.
    const QByteArray sound = Half(1) + Half(quint16(sampleSize / 2)) + Number(8000) +
                             Number(8000 * sampleSize) + Half(quint16(sampleSize)) + Half(16);
    QByteArray headers = List("strl", Chunk("strh", pictureHeader) + Chunk("strf", bitmap));
    if (sampleSize > 0)
        headers += List("strl", Chunk("strh", soundHeader) + Chunk("strf", sound));
    QByteArray data;
    for (int i = 0; i < film.frames; ++i) {
        data += Chunk(film.isJpeg ? "00dc" : "00db", PixelsOf(FrameOf(film, i), film.isJpeg));
        if (sampleSize > 0)
            data += Chunk("01wb", QByteArray(500 * int(sampleSize), char(i)));
    }
    return Chunk("RIFF",
                 "AVI " + List("hdrl", Chunk("avih", zeros.first(56)) + headers) + List("movi", data));
}

// Run lengths of 8-bit pixels, from the lowest line up: a whole picture of colour 1, the change of a square
// in its middle to colour 2, and the same shown once more.
QByteArray MakeRunLengthFilm()
{
    const QByteArray zeros(64, '\0');
    const QByteArray pictureHeader =
        "vids" + zeros.first(16) + Number(1) + Number(15) + Number(0) + Number(3) + zeros.first(20);
    const QByteArray colours = Number(0) + Number(0x0000FF) + Number(0xFF0000);  // blue, red
    const QByteArray bitmap = Number(40) + Number(32) + Number(24) + Half(1) + Half(8) + Number(1) +
                              Number(0) + Number(0) + Number(0) + Number(3) + Number(0) + colours;
    const QByteArray endOfLine(2, '\0');
    const QByteArray end("\0\1", 2);
    const QByteArray whole = (QByteArray("\x20\1") + endOfLine).repeated(24) + end;
    // Zero and 2 move the position, here 8 pixels to the right and no line up. The length is
    // passed along because the leading zero byte would otherwise end the string.
    const QByteArray skip("\0\2\x8\0", 4);
    const QByteArray change =
        QByteArray("\0\2\0\x8", 4) + (skip + QByteArray("\x10\2") + endOfLine).repeated(8) + end;
    const QByteArray headers = List("strl", Chunk("strh", pictureHeader) + Chunk("strf", bitmap));
    const QByteArray pictures = Chunk("00dc", whole) + Chunk("00dc", change) + Chunk("00dc", {});
    // The index flags the first picture as a key frame and the second not, and it has no entry for
    // the third.
    return Chunk("RIFF",
                 "AVI " + List("hdrl", Chunk("avih", zeros.first(56)) + headers) + List("movi", pictures) +
                     Chunk("idx1", "00dc" + Number(0x10) + zeros.first(8) + "00dc" + zeros.first(12)));
}

}  // namespace

class TAviPlayerTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsPictures_data();
    void ReadsPictures();
    void DecodesPicturesThatChangeTheOneBefore();
    void KeepsToTheFramesOfTheFilm();
    void PlaysSoManyTimes();
    void LetsTheGroundShowThrough();
    void GivesTheDeviceTheSoundOfTheRange();
    void StaysClosedWithoutAFilm_data();
    void StaysClosedWithoutAFilm();
    void OutlivesDamagedFiles();

private:
    // Each call overwrites the same file. The file is closed on return, so the caller finds the
    // bytes on disk when it opens the path.
    QString Save(const QByteArray& film) const
    {
        QFile file(m_folder.filePath("film.avi"));
        [[maybe_unused]] const bool isOpen = file.open(QFile::WriteOnly);
        file.write(film);
        return file.fileName();
    }

    QTemporaryDir m_folder;
};

void TAviPlayerTest::ReadsPictures_data()
{
    QTest::addColumn<bool>("isJpeg");
    QTest::newRow("uncompressed") << false;
    QTest::newRow("Motion-JPEG") << true;
}

void TAviPlayerTest::ReadsPictures()
{
    QFETCH(bool, isJpeg);
    TAviFile film;
    QVERIFY(film.Open(Save(MakeFilm({.frames = 100, .isJpeg = isJpeg}))));
    QCOMPARE(film.FrameCount(), 100);
    // 1000 ms / 15 = 66.7, rounded up to 67.
    QCOMPARE(film.FrameInterval(), 67);
    const QImage frame = film.ReadFrame(99);
    QCOMPARE(frame.size(), QSize(32, 24));
    // JPEG loses a little colour, so the red may miss the frame number by up to 3.
    QVERIFY(std::abs(frame.pixelColor(16, 12).red() - 99) < 4);
    QVERIFY(film.ReadFrame(100).isNull());
}

void TAviPlayerTest::DecodesPicturesThatChangeTheOneBefore()
{
    TAviFile film;
    QVERIFY(film.Open(Save(MakeRunLengthFilm())));
    // Starts with the last frame, whose chunk is empty, then goes back and forth: a frame must
    // look the same whatever was read before it.
    for (const int frame : {2, 0, 1, 2, 1}) {
        const QImage picture = film.ReadFrame(frame);
        QCOMPARE(picture.pixelColor(0, 0), QColor(Qt::blue));
        QCOMPARE(picture.pixelColor(16, 12), QColor(frame == 0 ? Qt::blue : Qt::red));
    }
}

void TAviPlayerTest::KeepsToTheFramesOfTheFilm()
{
    QWidget window;
    TDCAVIPlay player(&window);
    player.move(5, 6);
    // Without a film there is no last frame to keep to, so 500 stays. Opening one sets the range
    // to the whole film, 0 to 99.
    player.SetStartFrame(500);
    QCOMPARE(player.StartFrame(), 500);
    player.SetFileName(Save(MakeFilm({.frames = 100})));
    QVERIFY(player.IsOpen());
    QCOMPARE(player.geometry(), QRect(5, 6, 32, 24));
    QCOMPARE(std::pair(player.StartFrame(), player.StopFrame()), std::pair(0, 99));
    // Each end is kept within 0 to 99 on its own, so the start may lie behind the stop.
    player.SetStartFrame(500);
    player.SetStopFrame(-5);
    QCOMPARE(std::pair(player.StartFrame(), player.StopFrame()), std::pair(99, 0));
}

void TAviPlayerTest::PlaysSoManyTimes()
{
    TDCAVIPlay player;
    // At 200 frames a second a frame lasts 5 ms and a pass of 4 frames about 20 ms, so the wait of
    // 100 ms below spans about five passes.
    player.SetFileName(Save(MakeFilm({.frames = 4, .rate = 200})));
    QSignalSpy stopped(&player, &TDCAVIPlay::OnStop);
    player.Repetitions = 2;
    player.SetActive(true);
    QTRY_COMPARE(stopped.size(), 1);
    QVERIFY(!player.Active());
    QCOMPARE(player.CurrentFrame(), 3);

    player.Repetitions = 0;
    player.SetActive(true);
    QTest::qWait(100);  // several passes
    QVERIFY(player.Active());
    // Taking the film away ends the endless playing, which brings the second OnStop.
    player.SetFileName({});
    QVERIFY(!player.Active() && !player.IsOpen());
    QCOMPARE(stopped.size(), 2);
}

void TAviPlayerTest::LetsTheGroundShowThrough()
{
    QWidget window;
    window.resize(64, 48);
    window.setPalette(QColor(Qt::green));
    TDCAVIPlay player(&window);
    player.SetFileName(Save(MakeFilm({})));
    player.SetStretch(true);
    // Twice the size of the film: the square now covers x 16 to 47 and y 16 to 31. So (32, 24) is
    // inside it and black in frame 0, while (2, 2) is white ground, where the window shows until
    // SetTransparent(false).
    player.resize(64, 48);
    const QColor ground = window.grab().toImage().pixelColor(2, 2);
    QCOMPARE(ground, window.palette().window().color());
    QCOMPARE(window.grab().toImage().pixelColor(32, 24), QColor(Qt::black));
    player.SetTransparent(false);
    QCOMPARE(window.grab().toImage().pixelColor(2, 2), QColor(Qt::white));
}

void TAviPlayerTest::GivesTheDeviceTheSoundOfTheRange()
{
    TAviFile film;
    QVERIFY(film.Open(Save(MakeFilm({}))));
    QCOMPARE(film.SampleCount(), 5000);
    QByteArray heard;
    TAudioPlay sound;
    // Takes the place of the sound hardware. It asks for far more bytes than the range holds,
    // which checks the end of the range as well; with another sample rate nothing would be heard
    // and the comparison would fail.
    sound.OpenDevice = [&heard](TAudioPlay& samples, const TAviSoundFormat& format) {
        heard = format.samplesPerSecond == 8000 ? samples.read(1 << 20) : QByteArray();
        return std::make_unique<QObject>();
    };
    // The stop is exclusive: sample 499 comes from chunk 0, samples 500 to 999 from chunk 1 and
    // sample 1000 from chunk 2. At 4 bytes each that makes 4 + 2000 + 4 bytes.
    QVERIFY(sound.Play(film, 499, 1001));  // across three chunks
    QCOMPARE(sound.BufferSize(), 2048);
    QCOMPARE(heard, QByteArray(4, 0) + QByteArray(2000, 1) + QByteArray(4, 2));
    QVERIFY(!sound.Play(film, 7, 7));
    sound.OpenDevice = [](auto&&...) { return nullptr; };
    QVERIFY(!sound.Play(film, -1, -1) && !sound.IsPlaying());
}

void TAviPlayerTest::StaysClosedWithoutAFilm_data()
{
    QTest::addColumn<QByteArray>("film");
    // "NONE" is as long as "MJPG", so the chunk sizes stay right and the codec is the sole thing
    // wrong.
    QTest::newRow("no known codec") << MakeFilm({.isJpeg = true}).replace("MJPG", "NONE");
    QTest::newRow("no rate") << MakeFilm({.rate = 0});
    QTest::newRow("too large") << MakeFilm({}).replace(Number(32) + Number(24),
                                                       Number(1 << 20) + Number(1 << 20));
    QTest::newRow("no frames") << MakeFilm({.frames = 0});
    QTest::newRow("no film") << QByteArray("GIF89a");
}

void TAviPlayerTest::StaysClosedWithoutAFilm()
{
    QFETCH(QByteArray, film);
    TDCAVIPlay player;
    player.SetFileName(Save(film));
    player.SetActive(true);
    QVERIFY(!player.IsOpen() && !player.Active());
}

void TAviPlayerTest::OutlivesDamagedFiles()
{
    // The fixed seed gives the same 500 files on each run, so a failure can be repeated.
    QRandomGenerator random(1);
    const QByteArray good = MakeFilm({.frames = 3, .isJpeg = true});
    for (int i = 0; i < 500; ++i) {
        // The upper bound is exclusive, hence the + 1: lengths run from 1 byte to the whole film.
        QByteArray film = good.first(random.bounded(1, int(good.size()) + 1));
        // The headers of this film take up its first 324 bytes, so hits within the first 400 reach
        // sizes, counts and formats. Nothing is compared afterwards; the test passes if opening
        // and reading come back.
        for (int j = 0; j < 8; ++j)
            film[random.bounded(std::min<int>(400, int(film.size())))] = char(random.generate());
        TAviFile reader;
        if (reader.Open(Save(film))) {
            reader.ReadFrame(reader.FrameCount() - 1);
            reader.ReadSamples(reader.SampleCount() / 2, reader.SampleCount());
        }
    }
}

ORVANE_TEST(TAviPlayerTest)
#include "avi_player_test.moc"
