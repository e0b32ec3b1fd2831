package com.korvel.updates

import android.app.PendingIntent
import android.content.BroadcastReceiver
import android.content.Context
import android.content.Intent
import android.content.pm.PackageInstaller
import android.os.Build
import java.io.File
import java.io.IOException

private const val STATUS = "status"
private const val SESSION = "session"
private const val QUESTION = "question"

/** Android's installer. What it has said last is stored, since it may end the app or outlive it. */
class Installer(private val context: Context) {
  private val packages = context.packageManager.packageInstaller
  private val said = context.getSharedPreferences("korvel.installer", Context.MODE_PRIVATE)

  /** "installing", "confirmation" or "failed"; empty when nothing is under way. */
  val status: String
    get() {
      val status = said.getString(STATUS, "").orEmpty()
      val isOver = packages.getSessionInfo(said.getInt(SESSION, 0)) == null
      return if (isOver && status != "failed") "" else status
    }

  /** Android's own question to staff. */
  val question: Intent
    get() {
      val text = said.getString(QUESTION, null) ?: throw IOException("There is nothing to confirm.")
      return Intent.parseUri(text, Intent.URI_INTENT_SCHEME)
    }

  /** A new package has not failed yet. */
  fun forget() {
    said.edit().clear().commit()
  }

  fun hear(report: Intent) {
    val status = when (report.getIntExtra(PackageInstaller.EXTRA_STATUS, PackageInstaller.STATUS_FAILURE)) {
      PackageInstaller.STATUS_PENDING_USER_ACTION -> "confirmation"
      PackageInstaller.STATUS_SUCCESS -> ""
      else -> "failed"
    }
    val question = report.getParcelableExtra<Intent>(Intent.EXTRA_INTENT)?.toUri(Intent.URI_INTENT_SCHEME)
    said.edit().putString(STATUS, status).putString(QUESTION, question).commit()
  }

  /** Ends once the installation has begun. Android itself refuses a package that another key signed. */
  fun install(apk: File) {
    val params = PackageInstaller.SessionParams(PackageInstaller.SessionParams.MODE_FULL_INSTALL)
    params.setAppPackageName(context.packageName)
    if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.S) {
      params.setRequireUserAction(PackageInstaller.SessionParams.USER_ACTION_NOT_REQUIRED)
    }
    val id = packages.createSession(params)
    try {
      packages.openSession(id).use { session ->
        session.openWrite("korvel", 0, apk.length()).use { target ->
          apk.inputStream().use { it.copyTo(target) }
          session.fsync(target)
        }
        // The first report can come before `commit` is over.
        said.edit().putString(STATUS, "installing").putInt(SESSION, id).commit()
        // Android writes what it has to say into the intent.
        val report = Intent(context, InstallerReports::class.java)
        session.commit(PendingIntent.getBroadcast(context, id, report, PendingIntent.FLAG_MUTABLE).intentSender)
      }
    } catch (failure: IOException) {
      packages.abandonSession(id)
      throw failure
    }
  }
}

/** Named in the manifest, so that Android can start the app for it. */
class InstallerReports : BroadcastReceiver() {
  override fun onReceive(context: Context, intent: Intent) = Installer(context).hear(intent)
}
