package com.korvel.printing

import java.io.IOException
import java.util.concurrent.CountDownLatch
import kotlin.test.Test
import kotlin.test.assertContentEquals
import kotlin.test.assertEquals
import kotlin.test.assertFailsWith

/** Takes as many bytes as it has room for. */
private class FakePrinter(val room: Int, val whenFull: FakePrinter.() -> Int = { 0 }) : TwoWayLink {
  override var isOutOfPaper = false
  val received = mutableListOf<Byte>()
  val waits = mutableListOf<Int>()
  val answers = ArrayDeque<Byte>()
  private val closed = CountDownLatch(1)
  val isClosed get() = closed.count == 0L

  fun keepSilent(): Int {
    closed.await()
    throw IOException("Closed.")
  }

  override fun write(bytes: ByteArray, from: Int, count: Int, waitMs: Int): Int {
    waits += waitMs
    if (received.size + count > room) return whenFull()
    received += bytes.slice(from until from + count)
    return count
  }
  override fun read(count: Int, waitMs: Int) = listOfNotNull(answers.removeFirstOrNull()).toByteArray()
  override fun close() = closed.countDown()
}

private class FakePort(override val isPermitted: Boolean, val link: PrinterLink?) : UsbPort {
  override fun claim() = link
}

class PrinterLinkTest {
  private val ticket = ByteArray(40_000) { it.toByte() }

  private fun failureOf(limitMs: Long = 5_000, open: () -> PrinterLink) =
    assertFailsWith<IOException> { send(ticket, limitMs, open) }.message

  @Test fun `a printer with room gets every byte in order, has the full time for each piece, and stays connected`() {
    val printer = FakePrinter(ticket.size)
    assertEquals(ticket.size, send(ticket) { printer })
    assertContentEquals(ticket, printer.received.toByteArray())
    assertEquals(listOf(3_000, 28_000, 28_000, 28_000), printer.waits)
    assertEquals(false, printer.isClosed)
  }

  @Test fun `until the first bytes have left, nothing was sent`() {
    val refused = "[USB_PERMISSION_REQUIRED] Accept Android's USB permission prompt."
    assertEquals("[USB_NOT_SENT] The printer is not attached.", failureOf { open(null) })
    assertEquals("[USB_NOT_SENT] $refused", failureOf { open(FakePort(false, FakePrinter(9))) })
    val taken = "The printer does not open. Another app may use it."
    assertEquals("[USB_NOT_SENT] $taken", failureOf { open(FakePort(true, null)) })
    assertEquals("[USB_NOT_SENT] Offline.", failureOf { FakePrinter(0) { throw IOException("Offline.") } })
    assertEquals("[USB_NOT_SENT] The printer takes no more data. Check its paper.", failureOf { FakePrinter(1) { -1 } })
    assertEquals("[USB_NOT_SENT] The printer timed out. Check its paper.", failureOf(limitMs = 50) { FakePrinter(0) { keepSilent() } })
  }

  @Test fun `a printer without paper is given up before its ticket begins, and still opens the drawer`() {
    val empty = FakePrinter(ticket.size).apply { isOutOfPaper = true }
    assertEquals("[USB_NOT_SENT] The printer has no paper.", failureOf { empty })
    assertEquals(5, send(ByteArray(5)) { empty })
    val silent = FakePrinter(2) { -1 }
    failureOf(limitMs = 28_000) { silent }
    assertEquals(listOf(true, false), silent.waits.map { it <= 3_000 })
  }

  @Test fun `a printer that breaks off or goes silent leaves the paper uncertain, and its link is closed`() {
    val interrupted = "[USB_OUTCOME_UNKNOWN] Interrupted after 16386 of 40000 bytes."
    val broken = FakePrinter(20_000) { -1 }
    assertEquals("$interrupted The printer takes no more data. Check its paper.", failureOf { broken })
    val silent = FakePrinter(20_000) { keepSilent() }
    assertEquals("$interrupted The printer timed out. Check its paper.", failureOf(limitMs = 200) { silent })
    assertEquals(listOf(true, true), listOf(broken, silent).map { it.isClosed })
  }

  @Test fun `the status ends at the first answer that stays out`() {
    val printer = FakePrinter(100).apply { answers += listOf<Byte>(0x12, 0x7f, -1) }
    assertEquals(listOf(0x12, 0x7f, 0xff), printer.status())
  }
}
