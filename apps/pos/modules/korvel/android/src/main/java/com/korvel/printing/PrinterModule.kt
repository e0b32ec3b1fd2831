package com.korvel.printing

import com.korvel.aside
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.functions.Coroutine
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.io.IOException

private val PAPER_DOTS = mapOf(58 to 384, 80 to 576)
private val OPEN_DRAWER = byteArrayOf(0x10, 0x14, 0, 0, 0)

private val COMPATIBILITY_TEST =
  "\u001b@KORVEL COMPATIBILITY TEST\n0123456789\nEND OF COMPATIBILITY TEST\n\n\n\n".toByteArray(Charsets.US_ASCII)
/** Leaves time for the printer's status. */
private const val TEST_LIMIT_MS = 20_000L

private const val NO_BLUETOOTH_ACCESS = "Allow Nearby devices for Korvel in Android app settings, then try again."

/** Every call ends within 30 s of the printer's last sign of life. */
class PrinterModule : Module() {
  private val context by lazy { appContext.reactContext ?: throw Exceptions.ReactContextLost() }
  private val usb by lazy { UsbPrinters(context) }
  private val bluetooth = lazy { BluetoothPrinters(context) }

  /** Leaves the printer to other apps afterwards, as others do. */
  private fun writeUsb(deviceId: String, bytes: ByteArray): Int {
    lateinit var link: PrinterLink
    return send(bytes) { open(usb.port(deviceId)).also { link = it } }.also { link.close() }
  }

  private fun write(deviceId: String, numbers: IntArray): Map<String, Any> {
    val bytes = ByteArray(numbers.size) { numbers[it].toByte() }
    val sent = when {
      deviceId == "builtin:sunmi" -> send(bytes) { bluetooth.value.connectBuiltIn() }
      deviceId.startsWith("bt:") -> send(bytes) { bluetooth.value.connect(deviceId.removePrefix("bt:")) }
      else -> writeUsb(deviceId, bytes)
    }
    return mapOf("state" to "sent", "bytesSent" to sent)
  }

  private fun BluetoothPrinters.status(address: String) = mapOf("bytes" to connect(address).status())

  private fun BluetoothPrinters.test(address: String): Map<String, Any> {
    disconnect(address)
    try {
      val sent = send(COMPATIBILITY_TEST, TEST_LIMIT_MS) { connect(address) }
      return mapOf("bytesSent" to sent, "status" to status(address))
    } finally {
      disconnect(address)
    }
  }

  private suspend fun <T> overBluetooth(work: suspend BluetoothPrinters.() -> T): T = aside {
    try {
      bluetooth.value.work()
    } catch (refused: SecurityException) {
      throw IOException(NO_BLUETOOTH_ACCESS, refused)
    }
  }

  override fun definition() = ModuleDefinition {
    Name("KorvelUsbPrinter")
    OnDestroy { if (bluetooth.isInitialized()) bluetooth.value.close() }

    AsyncFunction("list") Coroutine { -> aside { usb.list() + bluetooth.value.list() } }
    AsyncFunction("requestAccess") Coroutine { deviceId: String -> aside { usb.requestAccess(deviceId) } }
    AsyncFunction("permissionDiagnostics") Coroutine { deviceId: String ->
      aside { usb.list().find { it["id"] == deviceId }?.toString() ?: "$deviceId is not attached" }
    }

    AsyncFunction("listBluetooth") Coroutine { -> overBluetooth { list() } }
    AsyncFunction("discoverBluetooth") Coroutine { -> overBluetooth { discover() } }
    AsyncFunction("pairBluetooth") Coroutine { address: String -> overBluetooth { pair(address) } }
    for (name in listOf("connectBluetooth", "connectSprtBluetooth")) {
      AsyncFunction(name) Coroutine { address: String -> overBluetooth { connect(address); true } }
    }
    AsyncFunction("disconnectBluetooth") Coroutine { address: String -> overBluetooth { disconnect(address) } }
    AsyncFunction("bluetoothStatus") Coroutine { address: String -> overBluetooth { status(address) } }
    AsyncFunction("bluetoothCompatibilityTest") Coroutine { address: String -> overBluetooth { test(address) } }

    // The makers' printers take ESC/POS like the others, so none of their libraries is needed.
    for (name in listOf("write", "writeSprt")) {
      AsyncFunction(name) Coroutine { deviceId: String, bytes: IntArray -> aside { write(deviceId, bytes) } }
    }
    AsyncFunction("writeEpson") Coroutine { address: String, bytes: IntArray -> aside { write("bt:$address", bytes) } }
    AsyncFunction("openDrawer") Coroutine { ->
      aside { send(OPEN_DRAWER) { bluetooth.value.connectBuiltIn() }; mapOf("state" to "sent") }
    }
    AsyncFunction("renderReceiptHtml") Coroutine { html: String, width: Int, cut: Boolean ->
      aside {
        val bytes = drawReceipt(appContext.throwingActivity, html, PAPER_DOTS.getValue(width), cut)
        IntArray(bytes.size) { bytes[it].toInt() and 0xff }
      }
    }
  }
}
