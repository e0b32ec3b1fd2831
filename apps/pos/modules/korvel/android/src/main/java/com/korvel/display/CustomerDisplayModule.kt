package com.korvel.display

import android.app.Activity
import android.app.Presentation
import android.content.Context
import android.content.res.Configuration
import android.hardware.display.DisplayManager
import android.os.Bundle
import android.os.Handler
import android.os.Looper
import android.view.Display
import android.view.WindowManager.LayoutParams
import com.facebook.react.ReactApplication
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.functions.Queues
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** The app's second root. It runs in the same script runtime as the first. */
private class CustomerScreen(activity: Activity, display: Display) : Presentation(activity, display), GuestWindow {
  /** React Native measures in the pixels of the main screen, whatever the second one's density is. */
  private val measures = Configuration().apply { densityDpi = activity.resources.configuration.densityDpi }
  private val host = checkNotNull((activity.application as ReactApplication).reactHost)
  private val surface =
    host.createSurface(context.createConfigurationContext(measures), "KorvelCustomerDisplay", null)

  override val isOpen get() = isShowing

  override fun onCreate(savedInstanceState: Bundle?) {
    super.onCreate(savedInstanceState)
    // A guest's touch would take the keyboard away from staff.
    window?.addFlags(LayoutParams.FLAG_NOT_FOCUSABLE or LayoutParams.FLAG_NOT_TOUCHABLE)
    setContentView(checkNotNull(surface.view))
  }

  override fun onStart() {
    super.onStart()
    surface.start()
  }

  override fun onStop() {
    surface.stop()
    super.onStop()
  }

  override fun close() = dismiss()
}

class CustomerDisplayModule : Module() {
  private val displays by lazy {
    val context = appContext.reactContext ?: throw Exceptions.ReactContextLost()
    context.getSystemService(Context.DISPLAY_SERVICE) as DisplayManager
  }
  private val screen = SecondScreen(::findDisplay, ::show) { sendEvent("onDisplayError", mapOf("message" to it)) }

  private fun findDisplay() =
    displays.getDisplays(DisplayManager.DISPLAY_CATEGORY_PRESENTATION).firstOrNull()?.displayId

  private fun show(displayId: Int): GuestWindow =
    CustomerScreen(appContext.throwingActivity, checkNotNull(displays.getDisplay(displayId))).apply { show() }

  private val changes = object : DisplayManager.DisplayListener {
    override fun onDisplayAdded(displayId: Int) = update()
    override fun onDisplayRemoved(displayId: Int) = update()
    override fun onDisplayChanged(displayId: Int) = update()
  }

  /**
   * Without an activity there is no app to show yet, or any more. Expo reports its first start on the script's thread, but a
   * window can be changed only by the thread that opened it.
   */
  private fun update() {
    appContext.currentActivity?.runOnUiThread(screen::update)
  }

  override fun definition() = ModuleDefinition {
    Name("KorvelCustomerDisplay")
    Events("onDisplayError")

    OnCreate { displays.registerDisplayListener(changes, Handler(Looper.getMainLooper())) }
    // Also when a script update starts the modules anew: the activity stays, and so would the old window.
    OnDestroy {
      displays.unregisterDisplayListener(changes)
      screen.close()
    }
    OnActivityEntersForeground { update() }
    OnActivityDestroys { screen.close() }

    // The second root draws the logo itself, from the store that both roots share.
    AsyncFunction("setLogo") { _: String? -> update() }.runOnQueue(Queues.MAIN)
  }
}
