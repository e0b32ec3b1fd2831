// What Gradle generates for Expo's core.
package expo.modules

object BuildConfig {
  const val DEBUG = false
  const val EXPO_MODULES_CORE_VERSION = "0"
  const val IS_NEW_ARCHITECTURE_ENABLED = true
}
