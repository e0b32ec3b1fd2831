package com.korvel.printing

import java.io.ByteArrayOutputStream

private val INITIALISE = byteArrayOf(0x1b, 0x40)
private val RASTER = byteArrayOf(0x1d, 0x76, 0x30, 0)
private val CUT = byteArrayOf(0x1d, 0x56, 0x42, 0)

/** Printers have small buffers, so a page goes as bands. */
const val BAND_HEIGHT = 256
/** Generous, so that thin strokes and grey rules still burn. */
private const val INK_BELOW = 176
private val DITHER = intArrayOf(0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5)

private fun twoBytes(value: Int) = byteArrayOf(value.toByte(), (value shr 8).toByte())

/**
 * Packs a page into ESC/POS band by band, so that a long one never lies in memory as a whole. The rows of its
 * `pictures` are dithered; text is cut at a threshold, to stay sharp.
 */
class RasterPage(private val width: Int, private val pictures: List<IntRange> = emptyList()) {
  private val bytes = ByteArrayOutputStream().apply { write(INITIALISE) }
  private var top = 0

  /** Takes the next rows of pixels, as Android's colour numbers. */
  fun add(pixels: IntArray) {
    val rows = pixels.size / width
    val dots = ByteArray(pixels.size / 8)
    for (row in 0 until rows) {
      val y = top + row
      val isPicture = pictures.any { y in it }
      for (x in 0 until width) {
        val threshold = if (isPicture) 16 * DITHER[y % 4 * 4 + x % 4] + 8 else INK_BELOW
        val dot = row * width + x
        // The page has only greys, so one channel tells its brightness.
        val isBlack = (pixels[dot] shr 8 and 0xff) < threshold
        if (isBlack) dots[dot / 8] = (dots[dot / 8].toInt() or (0x80 shr x % 8)).toByte()
      }
    }
    for (part in listOf(RASTER, twoBytes(width / 8), twoBytes(rows), dots)) bytes.write(part)
    top += rows
  }

  fun finish(cut: Boolean): ByteArray {
    if (cut) bytes.write(CUT)
    return bytes.toByteArray()
  }
}
