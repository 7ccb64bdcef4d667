import type { Browser } from '@playwright/test';

interface Answer {
  id?: number;
  result: unknown;
  error?: { message: string };
}

/**
 * A page that nobody watches. Playwright follows every request back to the line that made it, for which the browser reads the whole
 * script a second time: on a slow processor that takes longer than what is to be measured.
 */
export async function openPlainPage(browser: Browser) {
  const root = await browser.newBrowserCDPSession();
  const { browserContextId } = await root.send('Target.createBrowserContext');
  const { targetId } = await root.send('Target.createTarget', { url: 'about:blank', browserContextId });
  const { sessionId } = await root.send('Target.attachToTarget', { targetId, flatten: false });

  const waiting = new Map<number, (answer: Answer) => void>();
  root.on('Target.receivedMessageFromTarget', (event) => {
    if (event.sessionId !== sessionId) return;
    const answer = JSON.parse(event.message) as Answer;
    if (answer.id) waiting.get(answer.id)?.(answer);
  });
  const send = async (method: string, params: object = {}) => {
    const id = waiting.size + 1;
    const answered = new Promise<Answer>((resolve) => waiting.set(id, resolve));
    await root.send('Target.sendMessageToTarget', { sessionId, message: JSON.stringify({ id, method, params }) });
    const { error, result } = await answered;
    if (error) throw new Error(`${method}: ${error.message}`);
    return result;
  };

  return {
    send,
    async evaluate<T>(expression: string): Promise<T> {
      const input = await send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true });
      return (input as { result: { value: T } }).result.value;
    },
    async close() {
      await root.send('Target.disposeBrowserContext', { browserContextId: browserContextId });
      await root.detach();
    },
  };
}
