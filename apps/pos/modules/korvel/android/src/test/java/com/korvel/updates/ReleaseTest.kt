package com.korvel.updates

import java.io.File
import java.io.IOException
import java.net.ServerSocket
import kotlin.concurrent.thread
import kotlin.io.path.createTempDirectory
import kotlin.test.Test
import kotlin.test.assertEquals
import kotlin.test.assertFailsWith

private const val SHA256_OF_ABC = "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"

class ReleaseTest {
  private val folder: File = createTempDirectory().toFile()
  private val release = Release(folder, silenceMs = 200)

  /** Prepares a package of three bytes from a server that answers so, and then hangs up or goes silent. */
  private fun prepare(manifest: String, answer: String, status: String = "200 OK", hangsUp: Boolean = true) {
    ServerSocket(0).use { server ->
      thread(isDaemon = true) {
        val client = server.accept()
        client.getInputStream().bufferedReader().run { while (readLine().isNotEmpty()) Unit }
        val head = "HTTP/1.1 $status\r\nContent-Length: ${maxOf(3, answer.length)}\r\n\r\n"
        client.getOutputStream().write((head + answer).toByteArray())
        if (hangsUp) client.close()
      }
      val url = "http://127.0.0.1:${server.localPort}/korvel.apk"
      release.prepare(manifest, ReleasePackage(url, 3, SHA256_OF_ABC))
    }
  }

  @Test fun `a whole package is offered, also after a restart`() {
    assertEquals("", release.read())
    prepare("first", "abc")
    assertEquals(listOf("first", "abc"), Release(folder).run { listOf(read(), apk.readText()) })
    release.forget()
    assertEquals("", release.read())
  }

  @Test fun `one that is damaged or breaks off is never offered, and the one before it stays`() {
    val damaged = "The downloaded app version is damaged."
    val brokeOff = "The download of the new app version broke off. Check the internet connection."
    prepare("first", "abc")
    fun failure(answer: String, status: String = "200 OK", hangsUp: Boolean = true) =
      assertFailsWith<IOException> { prepare("second", answer, status, hangsUp) }.message
    assertEquals(damaged, failure("abd"))
    assertEquals(damaged, failure("abcd"))
    assertEquals(brokeOff, failure("ab"))
    assertEquals(brokeOff, failure("ab", hangsUp = false))
    assertEquals("The new app version could not be downloaded.", failure("abc", status = "404 Not Found"))
    assertEquals(listOf("first", "abc"), listOf(release.read(), release.apk.readText()))
    assertEquals(setOf("release.apk", "release.json"), folder.list()?.toSet())
  }
}
