import { parseJson } from '@/lib/json';
import { object } from '@/lib/looseValues';

const MAX_SHEET_HEIGHT = 30_000;

/** The page that shows receipts while they are designed. It loads once: each change only replaces its markup. */
export const PREVIEW_PAGE = `<!doctype html>
<html>
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width, initial-scale=1, maximum-scale=1">
    <style id="receipt-style"></style>
  </head>
  <body>
    <main id="receipt"></main>
    <script>
      var receipt = document.getElementById('receipt');

      function reportHeight() {
        var app = window.ReactNativeWebView;
        if (app) app.postMessage(JSON.stringify({ height: receipt.getBoundingClientRect().height }));
      }

      function renderReceipt(markup) {
        var parsed = new DOMParser().parseFromString(markup, 'text/html');
        document.getElementById('receipt-style').textContent = parsed.querySelector('style').textContent;
        receipt.textContent = '';
        receipt.append.apply(receipt, parsed.getElementById('receipt').childNodes);
        document.fonts.ready.then(reportHeight);
        requestAnimationFrame(reportHeight);
      }

      new ResizeObserver(reportHeight).observe(receipt);
    </script>
  </body>
</html>`;

export const renderScript = (html: string) => `renderReceipt(${JSON.stringify(html)}); true;`;

/** The height in a message from the page, or null when it holds no usable one. */
export function reportedHeight(message: string): number | null {
  const { height } = object(parseJson(message));
  return typeof height === 'number' && height > 0 && height < MAX_SHEET_HEIGHT ? Math.ceil(height) : null;
}
