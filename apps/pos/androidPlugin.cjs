// What the Android project needs and app.json cannot say.
const {
  AndroidConfig: { Manifest, Styles },
  withAndroidManifest,
  withAndroidStyles,
  withAppBuildGradle,
  withGradleProperties,
  withMainApplication,
  withPlugins,
} = require('expo/config-plugins');

const SCAN = 'android.permission.BLUETOOTH_SCAN';
const KEEP_ORIENTATION = 'android.window.PROPERTY_COMPAT_ALLOW_RESTRICTED_RESIZABILITY';
const USB_ATTACHED = 'android.hardware.usb.action.USB_DEVICE_ATTACHED';

const withEntry = (entries = [], name, attributes) => [
  ...entries.filter(({ $ }) => $['android:name'] !== name),
  { $: { 'android:name': name, ...attributes } },
];

function setUpManifest(mod) {
  const { manifest } = mod.modResults;
  // Without the flag, Android 12 and later find nothing unless the location is granted too.
  manifest['uses-permission'] = withEntry(manifest['uses-permission'], SCAN, {
    'android:usesPermissionFlags': 'neverForLocation',
  });
  // Android 16 ignores the landscape lock on tablets without this, which holds up to target level 36.
  const application = Manifest.getMainApplicationOrThrow(mod.modResults);
  application.property = withEntry(application.property, KEEP_ORIENTATION, { 'android:value': 'true' });
  // The app is in English: React Native would mirror its screens on a tablet set to Arabic or Hebrew.
  application.$['android:supportsRtl'] = 'false';
  // Half a screen has no room for an order beside the menu: Android then keeps the app's own size.
  const activity = Manifest.getMainActivityOrThrow(mod.modResults);
  activity.$['android:resizeableActivity'] = 'false';
  // Android would start the app anew, behind its lock, whenever a scanner or a keyboard connects or falls asleep.
  const handled = activity.$['android:configChanges'].split('|');
  activity.$['android:configChanges'] = [...new Set([...handled, 'navigation', 'touchscreen'])].join('|');
  // Otherwise Android forgets at each unplugging that the app may use a printer, and cannot be told to remember.
  activity['meta-data'] = withEntry(activity['meta-data'], USB_ATTACHED, {
    'android:resource': '@xml/usb_printers',
  });
  const others = activity['intent-filter'].filter(
    ({ action }) => action[0].$['android:name'] !== USB_ATTACHED,
  );
  activity['intent-filter'] = [...others, { action: withEntry([], USB_ATTACHED) }];
  return mod;
}

function setUpTheme(mod) {
  const set = (name, value, targetApi) => {
    const item = { add: true, parent: Styles.getAppThemeGroup(), name: `android:${name}`, value, targetApi };
    Styles.assignStylesValue(mod.modResults, item);
  };
  // Since Android 15 a text breaks its lines by the ink of its letters. React Native measures it by their widths, so the
  // last words of a note on Expedite, which is slanted, could land on a line that has no room and is not seen.
  set('useBoundsForWidth', 'false', '35');
  // The start picture stays until the app has drawn its first screen over it.
  set('windowBackground', '@drawable/start_picture');
  set('windowSplashScreenBackground', '@color/start_background', '31');
  set('windowSplashScreenAnimatedIcon', '@drawable/start_wordmark', '31');
  // The template's own picture.
  const parent = { name: 'Theme.App.SplashScreen' };
  Styles.removeStylesItem({ xml: mod.modResults, parent, name: 'android:windowBackground' });
  return mod;
}

// A router that starts anew can forget a connection without closing it. Without these signs of life, every request would go on
// waiting for an answer through it, for a quarter of an hour.
const SIGNS_OF_LIFE = `
    com.facebook.react.modules.network.OkHttpClientProvider.setOkHttpClientFactory {
      com.facebook.react.modules.network.OkHttpClientProvider.createClientBuilder()
        .pingInterval(10, java.util.concurrent.TimeUnit.SECONDS).build()
    }`;

// Before version 59, Expo leaves the start picture there after an error that the screens do not survive, and the icon only brings
// that back. So the app ends, unless its script has been started anew by then, as for an update. A debug build shows the error.
const END_WITHOUT_SCREENS = `
    if (!BuildConfig.DEBUG) reactHost.addBeforeDestroyListener {
      android.os.Handler(mainLooper).postDelayed({ checkNotNull(reactHost.currentReactContext) }, 5_000)
    }`;

function setUpStart(mod) {
  for (const [place, lines] of [
    ['super.onCreate()', SIGNS_OF_LIFE],
    ['onApplicationCreate(this)', END_WITHOUT_SCREENS],
  ]) {
    const { contents } = mod.modResults;
    if (!contents.includes(lines)) mod.modResults.contents = contents.replace(place, `$&${lines}`);
  }
  return mod;
}

/** A release build does not fit into what the template allows. */
function allowMemory(mod) {
  const key = 'org.gradle.jvmargs';
  const others = mod.modResults.filter((entry) => entry.key !== key);
  mod.modResults = [...others, { type: 'property', key, value: '-Xmx4g -XX:MaxMetaspaceSize=1g' }];
  return mod;
}

// The template signs releases with a test key that everyone has. Without your own, Gradle stops and names what is missing.
const SIGNING = `
android {
    signingConfigs {
        release {
            storeFile = file('../../korvel.keystore')
            storePassword = System.getenv('KORVEL_KEYSTORE_PASSWORD')
            keyAlias = 'korvel'
            keyPassword = storePassword
        }
    }
    buildTypes {
        release {
            signingConfig = signingConfigs.release
        }
    }
}

// Gradle watches scripts alone. It would pack the last build's settings and sounds, and the id that script updates go by.
tasks.configureEach { task ->
    if (task.name in ['createBundleReleaseJsAndAssets', 'createReleaseUpdatesResources']) {
        task.outputs.upToDateWhen { false }
    }
}
`;

function signReleases(mod) {
  const { contents } = mod.modResults;
  if (!contents.includes(SIGNING)) mod.modResults.contents = contents + SIGNING;
  return mod;
}

module.exports = (config) =>
  withPlugins(config, [
    [withAndroidManifest, setUpManifest],
    [withAndroidStyles, setUpTheme],
    [withMainApplication, setUpStart],
    [withAppBuildGradle, signReleases],
    [withGradleProperties, allowMemory],
  ]);
