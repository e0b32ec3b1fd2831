import { lazy, type Ref, Suspense, useMemo } from 'react';
import { TurboModuleRegistry } from 'react-native';
import type { WebView as NativeWebView } from 'react-native-webview';

export interface InlinePageHandle {
  injectJavaScript(script: string): void;
  reload(): void;
}

export interface InlinePageProps {
  title: string;
  /** The page talks to the app through `window.ReactNativeWebView.postMessage`. */
  html: string;
  onLoadEnd(): void;
  onMessage(data: string): void;
  onError(): void;
  ref: Ref<InlinePageHandle>;
}

export const hasWebView: boolean = TurboModuleRegistry.get('RNCWebViewModule') !== null;

// Imported late: in a build without the native side the import itself fails.
const WebView = lazy(() => import('react-native-webview'));

const EVERY_ORIGIN = ['*'];
const isOwnPage = ({ url }: { url: string }) => url === 'about:blank' || url.startsWith('data:text/html');

/** A page of the app's own that fills its parent. It neither scrolls nor navigates. */
export function InlinePage({ title, html, onLoadEnd, onMessage, onError, ref }: InlinePageProps) {
  const source = useMemo(() => ({ html }), [html]);
  if (!hasWebView) return null;
  return (
    <Suspense>
      <WebView
        ref={ref as Ref<NativeWebView>}
        accessibilityLabel={title}
        source={source}
        originWhitelist={EVERY_ORIGIN}
        onShouldStartLoadWithRequest={isOwnPage}
        setSupportMultipleWindows={false}
        javaScriptEnabled
        scrollEnabled={false}
        overScrollMode="never"
        onLoadEnd={onLoadEnd}
        onMessage={({ nativeEvent }) => onMessage(nativeEvent.data)}
        onError={onError}
        style={{ backgroundColor: '#FFFFFF' }}
      />
    </Suspense>
  );
}
