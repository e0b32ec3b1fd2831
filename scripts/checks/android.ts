const PACKAGE = 'com.korvel';
const HERMES_MAGIC = 'c61fbc03c103191f';
/** Each by what its attributes end in. */
const NEEDED_TAGS = [
  ['INTERNET'],
  ['BLUETOOTH_CONNECT'],
  ['BLUETOOTH_SCAN', 'neverForLocation'],
  ['ACCESS_FINE_LOCATION'],
  ['REQUEST_INSTALL_PACKAGES'],
  ['MainApplication', 'supportsRtl="false'],
  ['MainActivity', 'landscape', 'resizeableActivity="false', 'navigation|touchscreen'],
  ['USB_DEVICE_ATTACHED', '@xml/usb_printers'],
  ['PROPERTY_COMPAT_ALLOW_RESTRICTED_RESIZABILITY', 'true'],
];
const NOT_FOR_TABLETS = /\/platform\/simulator\/|\/testing\/|\/local-backend\/|\.(web|node)\.tsx?$/;

/** @param sources every file that the bundle was made of, as its source map lists them */
export function checkBundle(bundle: Buffer, sources: string[]): string[] {
  const ownSources = sources.filter((path) => !path.includes('node_modules'));
  return [
    ...(bundle.subarray(0, 8).toString('hex') === HERMES_MAGIC ? [] : ['The bundle is not Hermes bytecode.']),
    ...(ownSources.some((path) => path.endsWith('/app/App.tsx')) ? [] : ['The bundle lacks the app.']),
    ...ownSources.filter((path) => NOT_FOR_TABLETS.test(path)).map((path) => `The bundle holds ${path}.`),
  ];
}

export function checkNativeProject(manifest: string, gradle: string, start: string): string[] {
  const tags = manifest.split('<').filter((tag) => !tag.includes('tools:node="remove"'));
  return [
    ...(gradle.includes(`applicationId '${PACKAGE}'`) ? [] : [`The package is not ${PACKAGE}.`]),
    ...(gradle.includes('signingConfig = signingConfigs.release') ? [] : ['The test key signs releases.']),
    ...(start.includes('pingInterval') ? [] : ['A connection that was lost unnoticed is used for ever.']),
    ...(start.includes('addBeforeDestroyListener') ? [] : ['The app hangs after a fatal error.']),
    ...NEEDED_TAGS.filter(
      (words) => !tags.some((tag) => words.every((word) => tag.includes(`${word}"`))),
    ).map((words) => `The manifest lacks ${words.join(' with ')}.`),
  ];
}

/**
 * What would stop Gradle before it compiles the app's own module: all that Expo's plugin demands of one that can be
 * published, unless the module says, in that plugin's words, that it is not.
 */
export function checkModule(gradle: string, expoPlugin: string): string[] {
  const isPrivate = gradle.includes('canBePublished false') && expoPlugin.includes('.canBePublished)');
  const demands = isPrivate ? [] : [...expoPlugin.matchAll(/'android\.([\w.]+)' is not defined/g)];
  return demands.flatMap(([problem, setting = '']) =>
    gradle.includes(setting.replace(/.*\./, '')) ? [] : [`Gradle would stop at the module: ${problem}.`],
  );
}
