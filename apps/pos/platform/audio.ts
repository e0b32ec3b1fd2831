import { requireOptionalNativeModule } from 'expo';
import { Asset } from 'expo-asset';

export interface SoundPlayer {
  isLoaded(): boolean;
  durationMs(): number;
  play(): void;
  /** Stops, and goes back to the start. */
  rewind(): Promise<void>;
  release(): void;
}

/** Fetches a bundled sound, and answers a maker of players for it. */
export type LoadSound = (asset: number) => Promise<(onFinish: () => void) => SoundPlayer>;

const loadNativeSound: LoadSound = async (module) => {
  // Imported late: in a build without the native side the import itself fails.
  const { createAudioPlayer, setAudioModeAsync } = await import('expo-audio');
  await setAudioModeAsync({
    playsInSilentMode: true,
    interruptionMode: 'mixWithOthers',
    shouldPlayInBackground: false,
  });
  const asset = await Asset.fromModule(module).downloadAsync();

  return (onFinish) => {
    const player = createAudioPlayer(
      { uri: asset.localUri ?? asset.uri },
      { updateInterval: 1000, keepAudioSessionActive: true, downloadFirst: false },
    );
    const finishes = player.addListener('playbackStatusUpdate', ({ didJustFinish }) => {
      if (didJustFinish) onFinish();
    });
    return {
      isLoaded: () => player.isLoaded,
      durationMs: () => player.duration * 1000,
      play: () => player.play(),
      async rewind() {
        player.pause();
        await player.seekTo(0);
      },
      release() {
        finishes.remove();
        player.remove();
        player.release();
      },
    };
  };
};

/** Null in a build that cannot play sounds. */
export const loadSound: LoadSound | null = requireOptionalNativeModule('ExpoAudio') ? loadNativeSound : null;
