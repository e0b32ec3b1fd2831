package com.korvel.printing

import java.io.IOException
import java.util.concurrent.ExecutionException
import java.util.concurrent.Executors
import java.util.concurrent.TimeUnit.MILLISECONDS
import java.util.concurrent.TimeoutException

/** An open way to one printer. Its calls may block for longer than asked, until `close` frees them. */
interface PrinterLink : AutoCloseable {
  /** Whether the printer itself says so. Many never do. */
  val isOutOfPaper get() = false

  /** Tells how many bytes the printer took. None, or an exception, means that the link is broken. */
  fun write(bytes: ByteArray, from: Int, count: Int, waitMs: Int): Int
}

/** One whose printer can be heard. */
interface TwoWayLink : PrinterLink {
  /** Answers fewer bytes than asked for when no more come in time. */
  fun read(count: Int, waitMs: Int): ByteArray
}

/** An attached USB device, as far as printing goes. */
interface UsbPort {
  val isPermitted: Boolean

  /** Null if the device is no printer, or another app uses it. */
  fun claim(): PrinterLink?
}

fun open(port: UsbPort?): PrinterLink {
  if (port == null) throw IOException("The printer is not attached.")
  if (!port.isPermitted) throw IOException("[USB_PERMISSION_REQUIRED] Accept Android's USB permission prompt.")
  return port.claim() ?: throw IOException("The printer does not open. Another app may use it.")
}

/** How long a printer may take nothing. The app prints nothing else meanwhile. */
const val PRINT_LIMIT_MS = 28_000L

/** So small that it leaves whole or not at all: of a longer piece that fails, a part may be with the printer. */
private const val FIRST_PIECE = 2
/** A printer that is out of paper, or in the middle of a jam, takes nothing for as long as that lasts. */
private const val FIRST_PIECE_LIMIT_MS = 3_000L
/** The command that opens a drawer is no longer, and needs no paper. */
private const val DRAWER_PULSE = 5
/** Android 8 and older cut a longer USB transfer off here. */
private const val PIECE = 16_384

/** Does what may block for ever. If it takes too long, closing what it waits for ends it. */
fun <T> AutoCloseable.within(limitMs: Long, work: () -> T): T {
  val worker = Executors.newSingleThreadExecutor()
  try {
    return worker.submit(work).get(limitMs, MILLISECONDS)
  } catch (late: TimeoutException) {
    close()
    throw IOException("The printer timed out. Check its paper.", late)
  } catch (failure: ExecutionException) {
    throw failure.cause ?: failure
  } finally {
    worker.shutdown()
  }
}

/** Opens a printer and sends it everything, or fails with words that tell the app what became of the bytes. */
fun send(bytes: ByteArray, limitMs: Long = PRINT_LIMIT_MS, open: () -> PrinterLink): Int {
  var link: PrinterLink? = null
  var sent = 0
  try {
    link = open()
    if (bytes.size > DRAWER_PULSE && link.isOutOfPaper) throw IOException("The printer has no paper.")
    while (sent < bytes.size) {
      val count = minOf(if (sent == 0) FIRST_PIECE else PIECE, bytes.size - sent)
      // Anew for each piece: a banquet's ticket is metres long.
      val waitMs = if (sent == 0) minOf(FIRST_PIECE_LIMIT_MS, limitMs) else limitMs
      val taken = link.within(waitMs) { link.write(bytes, sent, count, waitMs.toInt()) }
      if (taken <= 0) throw IOException("The printer takes no more data. Check its paper.")
      sent += taken
    }
    return sent
  } catch (failure: Exception) {
    // The next print connects anew.
    link?.close()
    val outcome =
      if (sent == 0) "[USB_NOT_SENT]" else "[USB_OUTCOME_UNKNOWN] Interrupted after $sent of ${bytes.size} bytes."
    throw IOException("$outcome ${failure.message}", failure)
  }
}

private const val STATUS_WAIT_MS = 1_000

/** The answers to ESC/POS's four real-time status requests, up to the first that stays out. */
fun TwoWayLink.status(): List<Int> = within(5L * STATUS_WAIT_MS) {
  (1..4).asSequence()
    .map { request ->
      write(byteArrayOf(0x10, 0x04, request.toByte()), 0, 3, STATUS_WAIT_MS)
      read(1, STATUS_WAIT_MS).firstOrNull()
    }
    .takeWhile { it != null }
    .map { it!!.toInt() and 0xff }
    .toList()
}
