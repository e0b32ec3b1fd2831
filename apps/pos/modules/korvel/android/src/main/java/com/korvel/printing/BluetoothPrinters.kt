package com.korvel.printing

import android.bluetooth.BluetoothAdapter
import android.bluetooth.BluetoothClass
import android.bluetooth.BluetoothDevice
import android.bluetooth.BluetoothManager
import android.bluetooth.BluetoothSocket
import android.content.Context
import android.content.Intent
import java.io.IOException
import java.util.UUID
import java.util.concurrent.ConcurrentHashMap

private val SERIAL_PORT = UUID.fromString("00001101-0000-1000-8000-00805F9B34FB")
/** SUNMI terminals offer their own printer as a paired one. */
private const val BUILT_IN_ADDRESS = "00:11:22:33:44:55"
/** Many printers do not say what they are. */
private val PRINTER_CLASSES =
  setOf(BluetoothClass.Device.Major.IMAGING, BluetoothClass.Device.Major.UNCATEGORIZED)

private const val CONNECT_LIMIT_MS = 12_000L

/** Android 10 and 11 refuse to scan without it, even to an app that may know the location. */
private const val NO_LOCATION = "Switch on this tablet's location, which Android needs to scan, and try again."
private const val NOT_PAIRED = "The Bluetooth printer was not paired. Check that it is on, and try again."

private class SerialLink(private val socket: BluetoothSocket) : TwoWayLink {
  val isOpen get() = socket.isConnected

  /** Waits until the bytes are on their way: closing the link would lose the others. */
  override fun write(bytes: ByteArray, from: Int, count: Int, waitMs: Int): Int {
    socket.outputStream.write(bytes, from, count)
    socket.outputStream.flush()
    return count
  }

  override fun read(count: Int, waitMs: Int): ByteArray {
    val end = System.nanoTime() + waitMs * 1_000_000L
    // A Bluetooth stream has no time-out of its own.
    while (socket.inputStream.available() < count && System.nanoTime() < end) Thread.sleep(10)
    return ByteArray(minOf(count, socket.inputStream.available())).also { socket.inputStream.read(it) }
  }

  override fun close() = socket.close()
}

class BluetoothPrinters(private val context: Context) : AutoCloseable {
  private val installed = (context.getSystemService(Context.BLUETOOTH_SERVICE) as BluetoothManager?)?.adapter
  private val adapter get() = installed ?: throw IOException("This device has no Bluetooth.")
  private val links = ConcurrentHashMap<String, SerialLink>()

  /** A link does not notice by itself that its printer was switched off. */
  private val partings = context.listenTo(BluetoothDevice.ACTION_ACL_DISCONNECTED) { intent ->
    deviceIn(intent)?.let { disconnect(it.address) }
  }

  override fun close() {
    context.unregisterReceiver(partings)
    links.keys.forEach(::disconnect)
  }

  private fun describe(device: BluetoothDevice): Map<String, Any?> {
    val isBuiltIn = device.address == BUILT_IN_ADDRESS
    val isSerial = device.uuids?.any { it.uuid == SERIAL_PORT } == true
    val mayPrint = device.type != BluetoothDevice.DEVICE_TYPE_LE &&
      (isSerial || device.bluetoothClass?.majorDeviceClass in PRINTER_CLASSES)
    return mapOf(
      "id" to if (isBuiltIn) "builtin:sunmi" else "bt:${device.address}",
      "transport" to if (isBuiltIn) "builtin" else "bluetooth",
      "address" to if (isBuiltIn) "sunmi" else device.address,
      "vendorId" to 0,
      "productId" to 0,
      "serial" to null,
      "permitted" to (device.bondState == BluetoothDevice.BOND_BONDED),
      "supported" to (isBuiltIn || mayPrint),
      "label" to (device.name ?: device.address),
      "connected" to (links[device.address]?.isOpen == true),
    )
  }

  /** None until the app may use Bluetooth, so that the USB printers are listed all the same. */
  fun list(): List<Map<String, Any?>> = try {
    installed?.bondedDevices.orEmpty().map(::describe)
  } catch (refused: SecurityException) {
    emptyList()
  }

  private fun deviceIn(intent: Intent) = intent.getParcelableExtra<BluetoothDevice>(BluetoothDevice.EXTRA_DEVICE)

  private fun started(isStarted: Boolean, advice: String) {
    if (isStarted) return
    throw IOException(if (adapter.isEnabled) advice else "Bluetooth is off. Switch it on and try again.")
  }

  suspend fun discover(): List<Map<String, Any?>> {
    val found = ConcurrentHashMap<String, BluetoothDevice>()
    val actions = arrayOf(BluetoothDevice.ACTION_FOUND, BluetoothAdapter.ACTION_DISCOVERY_FINISHED)
    try {
      context.hear(*actions, start = { started(adapter.startDiscovery(), NO_LOCATION) }) { intent ->
        deviceIn(intent)?.let { found[it.address] = it }
        intent.takeIf { it.action == BluetoothAdapter.ACTION_DISCOVERY_FINISHED }
      }
    } finally {
      // It would slow down every connection.
      adapter.cancelDiscovery()
    }
    return found.values.map(::describe)
  }

  suspend fun pair(address: String) {
    val device = adapter.getRemoteDevice(address)
    if (device.bondState == BluetoothDevice.BOND_BONDED) return
    val isPairing = device.bondState == BluetoothDevice.BOND_BONDING
    val start = { started(isPairing || device.createBond(), NOT_PAIRED) }
    val state = context.hear(BluetoothDevice.ACTION_BOND_STATE_CHANGED, start = start) { intent ->
      intent.getIntExtra(BluetoothDevice.EXTRA_BOND_STATE, 0)
        .takeIf { deviceIn(intent)?.address == address && it != BluetoothDevice.BOND_BONDING }
    }
    if (state != BluetoothDevice.BOND_BONDED) throw IOException(NOT_PAIRED)
  }

  /** The open link to a printer, or a new one. */
  fun connect(address: String): TwoWayLink {
    links[address]?.takeIf { it.isOpen }?.let { return it }
    val socket = adapter.getRemoteDevice(address).createRfcommSocketToServiceRecord(SERIAL_PORT)
    try {
      socket.within(CONNECT_LIMIT_MS) { socket.connect() }
    } catch (failure: IOException) {
      socket.close()
      throw IOException("Could not connect to the Bluetooth serial printer.", failure)
    }
    return SerialLink(socket).also { links[address] = it }
  }

  fun connectBuiltIn() = connect(BUILT_IN_ADDRESS)

  fun disconnect(address: String) {
    links.remove(address)?.close()
  }
}
