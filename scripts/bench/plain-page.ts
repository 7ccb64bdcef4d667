import type { Browser } from '@playwright/test';

interface BrowserResponse {
  id?: number;
  result: unknown;
  error?: { message: string };
}

/**
 * Opens a page without Playwright's own tools. Playwright finds out which line of code sent each request, and for that the browser parses
 * the whole script again. On a slow processor this takes longer than what is measured here.
 */
export async function openPlainPage(browser: Browser) {
  const root = await browser.newBrowserCDPSession();
  const { browserContextId } = await root.send('Target.createBrowserContext');
  const { targetId } = await root.send('Target.createTarget', { url: 'about:blank', browserContextId });
  const { sessionId } = await root.send('Target.attachToTarget', { targetId, flatten: false });

  const waiting = new Map<number, (response: BrowserResponse) => void>();
  root.on('Target.receivedMessageFromTarget', (event) => {
    if (event.sessionId !== sessionId) return;
    const response = JSON.parse(event.message) as BrowserResponse;
    if (response.id) waiting.get(response.id)?.(response);
  });
  const send = async (method: string, params: object = {}) => {
    const id = waiting.size + 1;
    const received = new Promise<BrowserResponse>((resolve) => waiting.set(id, resolve));
    await root.send('Target.sendMessageToTarget', { sessionId, message: JSON.stringify({ id, method, params }) });
    const { error, result } = await received;
    if (error) throw new Error(`${method}: ${error.message}`);
    return result;
  };

  return {
    send,
    async evaluate<T>(expression: string): Promise<T> {
      const response = await send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true });
      return (response as { result: { value: T } }).result.value;
    },
    async close() {
      await root.send('Target.disposeBrowserContext', { browserContextId });
      await root.detach();
    },
  };
}
