/*
 * Provides vectors of four floats and the fast cosine transforms that run on them. A transform of
 * type 2 splits into one of type 2 and one of type 4 of half the size, and type 4 goes back to
 * type 2 of its own size, until a written-out case for 1, 3 or 9 values ends the recursion. The
 * cosine that is usable at compile time supplies their constants.
 */
#pragma once

#include <array>
#include <cstring>
#include <numbers>

namespace lorimel {

// Four numbers that are computed with at once: the same line of four subbands, or of four time slots.
using Lanes = float __attribute__((vector_size(16)));

// Copying the bytes lets the source have any alignment.
inline Lanes loadLanes(const float* source) {
    Lanes lanes;
    std::memcpy(&lanes, source, sizeof lanes);
    return lanes;
}
inline void storeLanes(float* destination, Lanes lanes) {
    std::memcpy(destination, &lanes, sizeof lanes);
}

// Rows become columns.
inline void transposeLanes(Lanes* rows) {
    const Lanes low01 = __builtin_shufflevector(rows[0], rows[1], 0, 4, 1, 5),
                high01 = __builtin_shufflevector(rows[0], rows[1], 2, 6, 3, 7),
                low23 = __builtin_shufflevector(rows[2], rows[3], 0, 4, 1, 5),
                high23 = __builtin_shufflevector(rows[2], rows[3], 2, 6, 3, 7);
    rows[0] = __builtin_shufflevector(low01, low23, 0, 1, 4, 5);
    rows[1] = __builtin_shufflevector(low01, low23, 2, 3, 6, 7);
    rows[2] = __builtin_shufflevector(high01, high23, 0, 1, 4, 5);
    rows[3] = __builtin_shufflevector(high01, high23, 2, 3, 6, 7);
}

// Of a part of a circle: 1 is all the way round. std::cos is not available to the compiler.
constexpr double cosineOf(double turns) {
    // Expects turns from 0 up. Folding brings the angle to a quarter turn at most, where twelve
    // terms of the series are enough: 0.7 becomes 0.3 and then minus the cosine of 0.2.
    turns -= int(turns);
    if (turns > 0.5) turns = 1 - turns;
    if (turns > 0.25) return -cosineOf(0.5 - turns);
    const double x = 2 * std::numbers::pi * turns;
    double sum = 1, term = 1;
    for (int i = 2; i < 24; i += 2) sum += term *= -x * x / (i * (i - 1));
    return sum;
}
constexpr double sineOf(double turns) {
    // A sine is the cosine a quarter turn earlier; the choice keeps the argument from going below
    // 0.
    return cosineOf(turns < 0.25 ? 0.25 - turns : turns - 0.25);
}

// Cosine transforms of N values, by halves:
//   CosineTransform2:  out[n] = sum of in[k] * cos(pi / 2N * 2n * (2k + 1))
//   CosineTransform4:  out[n] = sum of in[k] * cos(pi / 4N * (2n + 1) * (2k + 1))
template <int N>
struct CosineTransform2;

template <int N>
struct CosineTransform4 {
    static constexpr auto halfSecants = [] {
        std::array<float, N> values{};
        for (int k = 0; k < N; ++k) values[k] = float(0.5 / cosineOf((2 * k + 1) / (8.0 * N)));
        return values;
    }();

    template <typename T>
    [[gnu::always_inline]] static void run(const T* in, T* out) {
        T scaled[N];
        for (int k = 0; k < N; ++k) scaled[k] = in[k] * halfSecants[k];
        CosineTransform2<N>::run(scaled, out);
        // With t the angle of an input, cos(2nt) + cos((2n + 2)t) is 2 cos(t) cos((2n + 1)t), and
        // the half secant has removed 2 cos(t). The loop must ascend, since it needs the next
        // value unchanged; the last one has a neighbour of 0 and stays.
        for (int n = 0; n < N - 1; ++n) out[n] += out[n + 1];
    }
};

template <int N>
struct CosineTransform2 {
    template <typename T>
    [[gnu::always_inline]] static void run(const T* in, T* out) {
        // Mirrored inputs have equal cosines for even outputs and opposite ones for odd outputs,
        // so sums give the former and differences the latter. N must halve down to 1, 3 or 9: 32
        // ends at 1, 18 at 9 and 6 at 3.
        T sums[N / 2], differences[N / 2], even[N / 2], odd[N / 2];
        for (int k = 0; k < N / 2; ++k) {
            sums[k] = in[k] + in[N - 1 - k];
            differences[k] = in[k] - in[N - 1 - k];
        }
        CosineTransform2<N / 2>::run(sums, even);
        CosineTransform4<N / 2>::run(differences, odd);
        for (int n = 0; n < N / 2; ++n) {
            out[2 * n] = even[n];
            out[2 * n + 1] = odd[n];
        }
    }
};

template <>
struct CosineTransform2<1> {
    template <typename T>
    [[gnu::always_inline]] static void run(const T* in, T* out) {
        out[0] = in[0];
    }
};

template <>
struct CosineTransform2<3> {
    template <typename T>
    [[gnu::always_inline]] static void run(const T* in, T* out) {
        // The input and output must be different arrays, as out[0] is written before in[0] is read
        // again.
        constexpr float cos30 = float(cosineOf(1 / 12.0));
        const T sum = in[0] + in[2];
        out[0] = sum + in[1];
        out[1] = (in[0] - in[2]) * cos30;
        out[2] = sum * 0.5f - in[1];
    }
};

template <>
struct CosineTransform2<9> {
    template <typename T>
    [[gnu::always_inline]] static void run(const T* in, T* out) {
        constexpr float cos10 = float(cosineOf(1 / 36.0)), cos20 = float(cosineOf(1 / 18.0)),
                        cos30 = float(cosineOf(1 / 12.0)), cos40 = float(cosineOf(1 / 9.0)),
                        cos50 = float(cosineOf(5 / 36.0)), cos70 = float(cosineOf(7 / 36.0)),
                        cos80 = float(cosineOf(2 / 9.0));
        // The angles are n * (2k + 1) * 10 degrees. For n = 3 they are 30, 90, 150 and 210, so
        // in[1] drops out and one factor serves the others. The middle input has 90n degrees and
        // counts only for even n, with alternating sign.
        const T s0 = in[0] + in[8], s1 = in[1] + in[7], s2 = in[2] + in[6], s3 = in[3] + in[5];
        const T d0 = in[0] - in[8], d1 = (in[1] - in[7]) * cos30, d2 = in[2] - in[6], d3 = in[3] - in[5];
        const T middle = in[4], outer = s0 + s2 + s3, half = s1 * 0.5f;
        out[0] = outer + s1 + middle;
        out[1] = d0 * cos10 + d1 + d2 * cos50 + d3 * cos70;
        out[2] = s0 * cos20 - s2 * cos80 - s3 * cos40 + half - middle;
        out[3] = (d0 - d2 - d3) * cos30;
        out[4] = s0 * cos40 - s2 * cos20 + s3 * cos80 - half + middle;
        out[5] = d0 * cos50 - d1 - d2 * cos70 + d3 * cos10;
        out[6] = outer * 0.5f - s1 - middle;
        out[7] = d0 * cos70 - d1 + d2 * cos10 - d3 * cos50;
        out[8] = s0 * cos80 + s2 * cos40 - s3 * cos20 - half + middle;
    }
};

} // namespace lorimel
