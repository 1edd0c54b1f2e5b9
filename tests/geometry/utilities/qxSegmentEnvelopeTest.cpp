#include "geometry/utilities/qxSegmentEnvelope.h"

#include <gtest/gtest.h>
#include <random>

using cadcam::qxEnvelopeSegment;
using cadcam::qxSegmentEnvelope;

TEST(SegmentEnvelope, IsTheHighestOfAllSegments) {
    std::mt19937 random(1);
    for (int round = 0; round < 300; ++round) {
        // Whole numbers, so that ends and heights often agree.
        std::uniform_int_distribution<int> draw(0, round % 2 ? 10 : 1000);
        qxSegmentEnvelope<double> envelope;
        std::vector<qxEnvelopeSegment<double>> segments;
        for (int i = 0; i < 12; ++i) {
            double x0 = draw(random), y0 = draw(random), x1 = draw(random), y1 = draw(random);
            envelope.AddSegment(x0, y0, x1, y1, i);
            if (x0 == x1) continue;
            if (x0 > x1) std::swap(x0, x1), std::swap(y0, y1);
            segments.push_back({x0, y0, x1, y1, (y1 - y0) / (x1 - x0), i});
        }
        double end = envelope.GetMin();
        for (const auto& [key, piece] : envelope.GetPieces()) {
            EXPECT_EQ(key, piece.x1);
            EXPECT_EQ(piece.x0, end);
            end = piece.x1;
            if (piece.x1 - piece.x0 < 1e-9) continue; // a crossing beside an end
            for (const double part : {0.01, 0.5, 0.99}) {
                const double x = std::lerp(piece.x0, piece.x1, part);
                double highest = qxEnvelopeSegment<double>::GapHeight;
                for (const auto& segment : segments)
                    if (segment.x0 <= x && x <= segment.x1) highest = std::max(highest, segment.GetHeight(x));
                EXPECT_NEAR(piece.GetHeight(x), highest, 1e-6);
            }
        }
        EXPECT_EQ(end, envelope.GetMax());
    }
}

TEST(SegmentEnvelope, PiecesAreStretchesOfOneSegment) {
    qxSegmentEnvelope<float> envelope;
    envelope.AddSegment(10, 1, 0, 1, 7);
    envelope.AddSegment(20, 1, 30, 1, 8);
    envelope.AddSegment(5, 1, 8, 1, 9); // of equally high ones the first stays
    envelope.AddSegment(2, 2, 25, 2, 10);
    envelope.AddSegment(3, 0, 3, 9, 11);
    envelope.AddSegment(-5, 3, 1, 3, 12); // begins left of all others
    const struct {
        float x0, x1;
        std::int64_t index;
    } expected[] = {{-5, 0, 12}, {0, 1, 12}, {1, 2, 7}, {2, 25, 10}, {25, 30, 8}};
    ASSERT_EQ(envelope.GetPieces().size(), std::size(expected));
    std::size_t i = 0;
    for (const auto& [key, piece] : envelope.GetPieces()) {
        EXPECT_EQ(piece.x0, expected[i].x0);
        EXPECT_EQ(piece.x1, expected[i].x1);
        EXPECT_EQ(piece.index, expected[i].index);
        ++i;
    }
}
