package com.korvel.updates

import java.io.File
import java.io.IOException
import java.io.InputStream
import java.net.HttpURLConnection
import java.net.URL
import java.security.MessageDigest

/** What a release's manifest says of its package. */
data class ReleasePackage(val url: String, val bytes: Long, val sha256: String)

/** A slow line may take its time, but not for ever. */
private const val DOWNLOAD_LIMIT_MS = 3_600_000L

/** A part that stays out for `silenceMs` ends the stream like one that breaks off. */
private fun open(url: String, silenceMs: Int): InputStream {
  val connection = URL(url).openConnection() as HttpURLConnection
  connection.connectTimeout = silenceMs
  connection.readTimeout = silenceMs
  if (connection.responseCode != 200) {
    connection.disconnect()
    throw IOException("The new app version could not be downloaded.")
  }
  return connection.inputStream
}

/** The package that is ready to install, beside the manifest that it was checked against. */
class Release(private val folder: File, private val silenceMs: Int = 30_000) {
  val apk = File(folder, "release.apk")
  private val manifest = File(folder, "release.json")

  /** Empty when there is none. */
  fun read() = if (manifest.exists() && apk.exists()) manifest.readText() else ""

  fun forget() {
    manifest.delete()
    apk.delete()
  }

  /** Downloads a package. It is offered once it is whole, and until then the one before it. */
  fun prepare(manifestJson: String, expected: ReleasePackage) {
    folder.mkdirs()
    val download = File(folder, "download")
    try {
      val found = open(expected.url, silenceMs).use { fetch(it, download, expected) }
      if (download.length() < expected.bytes) {
        throw IOException("The download of the new app version broke off. Check the internet connection.")
      }
      if (found != expected.sha256) throw IOException("The downloaded app version is damaged.")
      // The manifest comes last, so that it never stands beside another package than its own.
      manifest.delete()
      download.renameTo(apk)
      download.writeText(manifestJson)
      download.renameTo(manifest)
    } finally {
      download.delete()
    }
  }

  /** Answers the digest of what came. Of a package that is too long, the first byte too many is enough. */
  private fun fetch(source: InputStream, target: File, expected: ReleasePackage): String {
    val end = System.nanoTime() + DOWNLOAD_LIMIT_MS * 1_000_000
    val digest = MessageDigest.getInstance("SHA-256")
    val buffer = ByteArray(65_536)
    var size = 0L
    target.outputStream().use { file ->
      while (size <= expected.bytes && System.nanoTime() < end) {
        val count = try {
          source.read(buffer)
        } catch (brokenOff: IOException) {
          -1
        }
        if (count < 0) break
        digest.update(buffer, 0, count)
        file.write(buffer, 0, count)
        size += count
      }
    }
    return digest.digest().joinToString("") { "%02x".format(it) }
  }
}
