package com.korvel.updates

import android.content.Intent
import android.net.Uri
import android.os.Build
import android.provider.Settings
import com.korvel.aside
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.functions.Coroutine
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.io.File
import org.json.JSONObject

class UpdaterModule : Module() {
  private val context by lazy { appContext.reactContext ?: throw Exceptions.ReactContextLost() }
  private val release by lazy { Release(File(context.filesDir, "release")) }
  private val installer by lazy { Installer(context) }

  private fun status(): Map<String, Any> {
    val installed = context.packageManager.getPackageInfo(context.packageName, 0)
    val prepared = release.read()
    // Once it is installed, it would be offered for ever.
    if (prepared.isNotEmpty() && JSONObject(prepared).getInt("versionCode") <= installed.versionCode) release.forget()
    val needsNoPermission = Build.VERSION.SDK_INT < Build.VERSION_CODES.O
    return mapOf(
      "packageName" to context.packageName,
      "versionCode" to installed.versionCode,
      "versionName" to installed.versionName.orEmpty(),
      "sdk" to Build.VERSION.SDK_INT,
      "release" to release.read(),
      "installStatus" to installer.status,
      "canInstall" to (needsNoPermission || context.packageManager.canRequestPackageInstalls()),
    )
  }

  private fun prepare(manifestJson: String) {
    val manifest = JSONObject(manifestJson)
    val expected = ReleasePackage(manifest.getString("url"), manifest.getLong("bytes"), manifest.getString("sha256"))
    release.prepare(manifestJson, expected)
    installer.forget()
  }

  override fun definition() = ModuleDefinition {
    Name("KorvelUpdater")

    AsyncFunction("status") Coroutine { -> aside { status() } }
    AsyncFunction("prepare") Coroutine { manifestJson: String -> aside { prepare(manifestJson) } }
    AsyncFunction("install") Coroutine { -> aside { installer.install(release.apk) } }
    AsyncFunction("confirmInstall") Coroutine { ->
      aside { appContext.throwingActivity.startActivity(installer.question) }
    }
    AsyncFunction("openPermission") Coroutine { ->
      val page = Intent(Settings.ACTION_MANAGE_UNKNOWN_APP_SOURCES, Uri.parse("package:${context.packageName}"))
      aside { appContext.throwingActivity.startActivity(page) }
    }
  }
}
