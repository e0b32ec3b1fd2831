package com.korvel.printing

import android.app.PendingIntent
import android.content.Context
import android.content.Intent
import android.hardware.usb.UsbConstants
import android.hardware.usb.UsbDevice
import android.hardware.usb.UsbDeviceConnection
import android.hardware.usb.UsbInterface
import android.hardware.usb.UsbManager

/** Asks for the status that the USB printer class defines. Its bit 5 stands for no paper. */
private fun UsbDeviceConnection.saysNoPaper(face: UsbInterface): Boolean {
  val status = ByteArray(1)
  return controlTransfer(0xa1, 1, 0, face.id, status, 1, 1_000) == 1 && status[0].toInt() and 0x20 != 0
}

class UsbPrinters(private val context: Context) {
  private val manager = context.getSystemService(Context.USB_SERVICE) as UsbManager

  private fun interfaces(device: UsbDevice) = (0 until device.interfaceCount).map(device::getInterface)

  private fun output(face: UsbInterface) =
    (0 until face.endpointCount).map(face::getEndpoint)
      .find { it.type == UsbConstants.USB_ENDPOINT_XFER_BULK && it.direction == UsbConstants.USB_DIR_OUT }

  private fun printing(device: UsbDevice) =
    interfaces(device).find { it.interfaceClass == UsbConstants.USB_CLASS_PRINTER && output(it) != null }

  fun list() = manager.deviceList.values.map { device ->
    val permitted = manager.hasPermission(device)
    mapOf(
      "id" to device.deviceName,
      "transport" to "usb",
      "vendorId" to device.vendorId,
      "productId" to device.productId,
      // Android refuses it until then.
      "serial" to if (permitted) device.serialNumber else null,
      "permitted" to permitted,
      "supported" to (printing(device) != null),
      "label" to (device.productName ?: "USB printer"),
      "interfaceClasses" to interfaces(device).joinToString(",") { "${it.interfaceClass}" },
    )
  }

  suspend fun requestAccess(deviceId: String): Boolean {
    val device = manager.deviceList[deviceId] ?: return false
    if (manager.hasPermission(device)) return true
    val action = "${context.packageName}.USB_ACCESS"
    // Android writes its answer into the intent, and lets only an intent to one package be written to.
    val reply = Intent(action).setPackage(context.packageName)
    val mutable = PendingIntent.getBroadcast(context, 0, reply, PendingIntent.FLAG_MUTABLE)
    context.hear(action, start = { manager.requestPermission(device, mutable) }) { it }
    return manager.hasPermission(device)
  }

  /** Null for a device that is not attached. */
  fun port(deviceId: String): UsbPort? = manager.deviceList[deviceId]?.let { device ->
    object : UsbPort {
      override val isPermitted get() = manager.hasPermission(device)
      override fun claim() = printing(device)?.let { claim(device, it) }
    }
  }

  private fun claim(device: UsbDevice, face: UsbInterface): PrinterLink? {
    val connection = manager.openDevice(device) ?: return null
    if (!connection.claimInterface(face, true)) {
      connection.close()
      return null
    }
    return object : PrinterLink {
      override val isOutOfPaper get() = connection.saysNoPaper(face)

      override fun write(bytes: ByteArray, from: Int, count: Int, waitMs: Int) =
        connection.bulkTransfer(output(face), bytes, from, count, waitMs)

      override fun close() {
        connection.releaseInterface(face)
        connection.close()
      }
    }
  }
}
