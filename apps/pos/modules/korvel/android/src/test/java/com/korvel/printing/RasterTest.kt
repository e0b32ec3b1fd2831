package com.korvel.printing

import kotlin.test.Test
import kotlin.test.assertEquals

private const val BLACK = 0xff000000.toInt()
private const val WHITE = -1
private const val GREY = 0xff808080.toInt()

private fun hex(bytes: ByteArray) = bytes.joinToString(" ") { "%02x".format(it) }

class RasterTest {
  @Test fun `eight dots share a byte, the leftmost in its highest bit, and the cut comes last`() {
    val page = RasterPage(16)
    page.add(IntArray(32) { if (it == 0 || it == 31) BLACK else WHITE })
    assertEquals("1b 40 1d 76 30 00 02 00 02 00 80 00 00 01 1d 56 42 00", hex(page.finish(cut = true)))
  }

  @Test fun `grey text burns whole, and a grey picture in half of its dots, across bands too`() {
    val page = RasterPage(8, pictures = listOf(1..4))
    page.add(IntArray(8 * 2) { GREY })
    page.add(IntArray(8 * 3) { GREY })
    assertEquals("1b 40 1d 76 30 00 01 00 02 00 ff aa 1d 76 30 00 01 00 03 00 55 aa 55", hex(page.finish(cut = false)))
  }
}
