import { Component, type Type } from '@angular/core';
import { mayReload } from '#core/pages/missing-file';

/** Reloads the app to get the code of a page. The browser's history already contains the path and parameters of that page. */
@Component({ template: '' })
class ReloadPage {
  constructor() {
    location.reload();
  }
}

/**
 * Called if the code of a page can't be loaded, for example after an update. Returns a page that reloads the app, if there is a connection.
 * If the file is still missing after the reload, throws the error instead of reloading forever.
 */
export async function reloadInstead(error: unknown): Promise<{ default: Type<unknown> }> {
  if (!(await mayReload(error))) throw error;
  // the current page has to store unsaved input now, before its URL changes
  dispatchEvent(new Event('beforeunload'));
  return { default: ReloadPage };
}
