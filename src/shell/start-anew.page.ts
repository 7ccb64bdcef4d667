import { Component, type Type } from '@angular/core';
import { mayStartAnew } from '#core/pages/missing-file';

/** Stands in for a page that only a reload brings. The browser's history holds the page's address and parameters by then. */
@Component({ template: '' })
class StartAnewPage {
  constructor() {
    location.reload();
  }
}

/**
 * What opens in place of a page whose code couldn't be fetched, if there is a connection now. Some browsers never ask twice for a file that
 * failed, and the files of a former version are gone. A file that is still missing afterwards doesn't start the app once more by itself.
 */
export async function startAnew(error: unknown): Promise<{ default: Type<unknown> }> {
  if (!(await mayStartAnew(error))) throw error;
  // the page that is left keeps what was typed last only as long as its address stands
  dispatchEvent(new Event('beforeunload'));
  return { default: StartAnewPage };
}
