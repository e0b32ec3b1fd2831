package com.korvel.printing

import android.content.BroadcastReceiver
import android.content.Context
import android.content.Intent
import android.content.IntentFilter
import androidx.core.content.ContextCompat
import kotlinx.coroutines.CompletableDeferred
import kotlinx.coroutines.withTimeoutOrNull

/** Long enough for staff to read a question of Android's, and still short of the 30 s that the app waits for a call. */
const val ANSWER_LIMIT_MS = 28_000L

fun Context.listenTo(vararg actions: String, heard: (Intent) -> Unit): BroadcastReceiver {
  val receiver = object : BroadcastReceiver() {
    override fun onReceive(context: Context, intent: Intent) = heard(intent)
  }
  val filter = IntentFilter().apply { actions.forEach(::addAction) }
  // Android's Bluetooth service counts as another app. Only Android can send what begins with its name.
  val isAndroids = actions.all { it.startsWith("android.") }
  val reach = if (isAndroids) ContextCompat.RECEIVER_EXPORTED else ContextCompat.RECEIVER_NOT_EXPORTED
  ContextCompat.registerReceiver(this, receiver, filter, reach)
  return receiver
}

/** Starts something and hears broadcasts until one of them gives a result. Null if none does in time. */
suspend fun <T : Any> Context.hear(vararg actions: String, start: () -> Unit, result: (Intent) -> T?): T? {
  val answer = CompletableDeferred<T>()
  val receiver = listenTo(*actions) { result(it)?.let(answer::complete) }
  try {
    start()
    return withTimeoutOrNull(ANSWER_LIMIT_MS) { answer.await() }
  } finally {
    unregisterReceiver(receiver)
  }
}
