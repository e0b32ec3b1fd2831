package com.korvel.display

import kotlin.test.Test
import kotlin.test.assertEquals

class SecondScreenTest {
  private val log = mutableListOf<String>()
  private var attached: Int? = null
  private var isFaulty = false

  private inner class FakeWindow(val place: Int) : GuestWindow {
    override var isOpen = true
    override fun close() {
      log += "close $place"
    }
  }
  private lateinit var window: FakeWindow
  private val screen = SecondScreen({ attached }, ::open) { log += it }

  private fun open(place: Int): GuestWindow {
    if (isFaulty) throw IllegalStateException("Gone.")
    log += "open $place"
    return FakeWindow(place).also { window = it }
  }

  private fun after(change: () -> Unit): List<String> {
    log.clear()
    change()
    repeat(2) { screen.update() }
    return log.toList()
  }

  @Test fun `a tablet without a second screen shows nothing and reports nothing`() {
    assertEquals(emptyList(), after {})
  }

  @Test fun `the window follows the screen`() {
    assertEquals(listOf("open 1"), after { attached = 1 })
    assertEquals(listOf("close 1", "open 2"), after { attached = 2 })
    assertEquals(listOf("close 2", "open 2"), after { window.isOpen = false })
    assertEquals(listOf("close 2"), after { attached = null })
  }

  @Test fun `a screen that cannot be used is reported, and tried again`() {
    val failure = "The customer screen could not be shown. Reconnect it."
    assertEquals(listOf(failure, failure), after { attached = 1; isFaulty = true })
    assertEquals(listOf("open 1"), after { isFaulty = false })
  }
}
