package com.korvel.printing

import android.annotation.SuppressLint
import android.app.Activity
import android.graphics.Bitmap
import android.graphics.Canvas
import android.graphics.Color
import android.view.ViewGroup
import android.webkit.RenderProcessGoneDetail
import android.webkit.WebView
import android.webkit.WebViewClient
import java.io.IOException
import kotlin.coroutines.resume
import kotlin.math.ceil
import kotlinx.coroutines.CoroutineScope
import kotlinx.coroutines.Dispatchers
import kotlinx.coroutines.delay
import kotlinx.coroutines.launch
import kotlinx.coroutines.suspendCancellableCoroutine
import kotlinx.coroutines.withContext
import kotlinx.coroutines.withTimeoutOrNull

private const val DRAW_LIMIT_MS = 28_000L

private const val LOAD_FONTS = "document.fonts.forEach((font) => font.load())"
/**
 * The page's height and the edges of its pictures, or nothing while a font is still on its way. In the JavaScript of 2016,
 * since old terminals keep the browser that they came with.
 */
private const val MEASURE = """(() => {
  if (document.fonts.status !== 'loaded') return '';
  const measures = [Math.ceil(document.documentElement.getBoundingClientRect().height)];
  for (const image of document.querySelectorAll('.logo img, .brand img')) {
    const { top, bottom } = image.getBoundingClientRect();
    measures.push(Math.floor(top), Math.ceil(bottom));
  }
  return measures.join();
})()"""

private fun notDrawn() = IOException("The receipt could not be drawn.")

private suspend fun WebView.load(html: String, drawing: CoroutineScope) = suspendCancellableCoroutine { loaded ->
  webViewClient = object : WebViewClient() {
    override fun onPageFinished(view: WebView, url: String) {
      // Android can tell this twice.
      if (loaded.isActive) loaded.resume(Unit)
    }

    /** The page was too much for a small tablet. Android would end the app with it, and again at each retry. */
    override fun onRenderProcessGone(view: WebView, detail: RenderProcessGoneDetail): Boolean {
      drawing.launch { throw notDrawn() }
      return true
    }
  }
  loadDataWithBaseURL(null, html, "text/html", "utf-8", null)
}

private suspend fun WebView.run(script: String): String = suspendCancellableCoroutine { answered ->
  evaluateJavascript(script) { answered.resume(it.trim('"')) }
}

private suspend fun WebView.measure(): List<Int> {
  run(LOAD_FONTS)
  while (true) {
    val answer = run(MEASURE)
    if (answer.isNotEmpty()) return answer.split(',').map(String::toInt)
    delay(20)
  }
}

/** Waits until the page is laid out at this height and can be drawn. */
private suspend fun WebView.grow(pixels: Int) {
  layoutParams = layoutParams.apply { height = pixels }
  while (height != pixels) delay(20)
  suspendCancellableCoroutine { settled ->
    postVisualStateCallback(0, object : WebView.VisualStateCallback() {
      override fun onComplete(requestId: Long) = settled.resume(Unit)
    })
  }
}

@SuppressLint("SetJavaScriptEnabled")
private suspend fun WebView.rasterise(
  html: String,
  dots: Int,
  density: Float,
  cut: Boolean,
  drawing: CoroutineScope,
): ByteArray {
  settings.javaScriptEnabled = true
  // Otherwise the system's font size would change the receipt's.
  settings.textZoom = 100
  load(html, drawing)
  val measures = measure()
  val rows = measures.first()
  grow(ceil(rows * density).toInt())
  val raster = RasterPage(dots, measures.drop(1).chunked(2) { (top, bottom) -> top until bottom })
  for (top in 0 until rows step BAND_HEIGHT) {
    val count = minOf(BAND_HEIGHT, rows - top)
    val band = Bitmap.createBitmap(dots, count, Bitmap.Config.ARGB_8888)
    val canvas = Canvas(band)
    canvas.drawColor(Color.WHITE)
    canvas.translate(0f, -top.toFloat())
    canvas.scale(1 / density, 1 / density)
    draw(canvas)
    raster.add(IntArray(dots * count).also { band.getPixels(it, 0, dots, 0, 0, dots, count) })
    band.recycle()
  }
  return raster.finish(cut)
}

/** Draws a receipt page and packs it for a printer that is `dots` wide. */
suspend fun drawReceipt(activity: Activity, html: String, dots: Int, cut: Boolean): ByteArray =
  withContext(Dispatchers.Main) {
    // Otherwise Android draws only the part of a receipt that would fit on the screen.
    WebView.enableSlowWholeDocumentDraw()
    // A page's pixel is `density` of the screen's. Drawing shrinks it back to one dot of the printer.
    val density = activity.resources.displayMetrics.density
    val page = WebView(activity)
    // Staff may be typing.
    page.isFocusable = false
    // Android draws no page that is nowhere, so it lies behind the app.
    val screen = activity.findViewById<ViewGroup>(android.R.id.content)
    screen.addView(page, 0, ViewGroup.LayoutParams(ceil(dots * density).toInt(), 1))
    try {
      withTimeoutOrNull(DRAW_LIMIT_MS) { page.rasterise(html, dots, density, cut, this) }
        ?: throw notDrawn()
    } finally {
      screen.removeView(page)
      page.destroy()
    }
  }
