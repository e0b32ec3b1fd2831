package com.korvel

import expo.modules.kotlin.exception.CodedException
import java.io.IOException
import kotlinx.coroutines.Dispatchers
import kotlinx.coroutines.withContext

/** Expo runs the calls of all modules on one thread, which a slow printer or download must not hold up. */
suspend fun <T> aside(work: suspend () -> T): T = withContext(Dispatchers.IO) {
  try {
    work()
  } catch (failure: IOException) {
    // Of any other exception, Expo passes the class name on too, and the app would take the message for a crash.
    throw CodedException(failure.message, failure)
  }
}
