// What Android's manifest needs and app.json cannot say.
const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins');

const SCAN = 'android.permission.BLUETOOTH_SCAN';
const KEEP_ORIENTATION = 'android.window.PROPERTY_COMPAT_ALLOW_RESTRICTED_RESIZABILITY';

const withEntry = (entries = [], name, attributes) => [
  ...entries.filter(({ $ }) => $['android:name'] !== name),
  { $: { 'android:name': name, ...attributes } },
];

module.exports = (config) =>
  withAndroidManifest(config, (mod) => {
    const { manifest } = mod.modResults;
    // Without the flag, Android 12 and later find nothing unless the location is granted too.
    manifest['uses-permission'] = withEntry(manifest['uses-permission'], SCAN, {
      'android:usesPermissionFlags': 'neverForLocation',
    });
    // Android 16 ignores the landscape lock on tablets without this, which holds up to target level 36.
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(mod.modResults);
    application.property = withEntry(application.property, KEEP_ORIENTATION, { 'android:value': 'true' });
    // The app is in English: React Native would mirror its screens on a tablet set to Arabic or Hebrew.
    application.$['android:supportsRtl'] = 'false';
    // Half a screen has no room for an order beside the menu: Android then keeps the app's own size.
    const activity = AndroidConfig.Manifest.getMainActivityOrThrow(mod.modResults);
    activity.$['android:resizeableActivity'] = 'false';
    // Android would start the app anew, behind its lock, whenever a scanner or a keyboard connects or falls asleep.
    const handled = activity.$['android:configChanges'].split('|');
    activity.$['android:configChanges'] = [...new Set([...handled, 'navigation', 'touchscreen'])].join('|');
    return mod;
  });
