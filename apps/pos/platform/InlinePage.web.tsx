/*
 * Runs a page's HTML in an iframe, behind the same handle and message bridge that a WebView gives
 * it.
 */
import { useImperativeHandle, useRef } from 'react';
import type { InlinePageProps } from './InlinePage';

export const hasWebView: boolean = true;

const FRAME_STYLE = {
  width: '100%',
  height: '100%',
  border: 0,
  background: '#fff',
  pointerEvents: 'none',
} as const;

export function InlinePage({ title, html, onLoadEnd, onMessage, onError, ref }: InlinePageProps) {
  const frame = useRef<HTMLIFrameElement>(null);

  useImperativeHandle(ref, () => ({
    injectJavaScript(text) {
      const page = frame.current?.contentDocument;
      // The script runs as it is appended, so its element can go at once. Without a document
      // nothing happens.
      page?.head.appendChild(Object.assign(page.createElement('script'), { text })).remove();
    },
    reload: () => frame.current?.contentWindow?.location.reload(),
  }));

  function connect() {
    // A reload discards what was set on the window, so the bridge is put back at each load, before
    // onLoadEnd is reported.
    Object.assign(frame.current?.contentWindow ?? {}, { ReactNativeWebView: { postMessage: onMessage } });
    onLoadEnd();
  }

  return (
    <iframe
      ref={frame}
      title={title}
      srcDoc={html}
      scrolling="no"
      tabIndex={-1}
      onLoad={connect}
      onError={onError}
      style={FRAME_STYLE}
    />
  );
}
