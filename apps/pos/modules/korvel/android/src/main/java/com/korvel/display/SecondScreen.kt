package com.korvel.display

/** A window on the screen that faces the guest. Android closes it when that screen goes or changes. */
interface GuestWindow : AutoCloseable {
  val isOpen: Boolean
}

/**
 * Keeps a window on the second screen, if there is one. `find` names that screen, and `open` fails if it has gone
 * meanwhile.
 */
class SecondScreen(
  private val find: () -> Int?,
  private val open: (Int) -> GuestWindow,
  private val report: (String) -> Unit,
) : AutoCloseable {
  private var place: Int? = null
  private var window: GuestWindow? = null

  /** Follows the screens as they come and go. */
  fun update() {
    val found = find()
    if (found == place && window?.isOpen == true) return
    close()
    if (found == null) return
    try {
      window = open(found)
      place = found
    } catch (failure: RuntimeException) {
      report("The customer screen could not be shown. Reconnect it.")
    }
  }

  override fun close() {
    window?.close()
    window = null
    place = null
  }
}
