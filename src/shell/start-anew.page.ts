import { Component, type Type } from '@angular/core';
import { isAnswered, isNotFetched, missingFile } from '#core/pages/missing-file';

/** Stands in for a page that only a reload brings. The browser's history holds the page's address and parameters by then. */
@Component({ template: '' })
class StartAnewPage {
  constructor() {
    location.reload();
  }
}

/**
 * What opens in place of a page whose code couldn't be fetched, if there is a connection now. Some browsers never ask twice for a file that
 * failed, and the files of a former version are gone. A file that is still missing afterwards doesn't start the app once more.
 */
export async function startAnew(error: unknown): Promise<{ default: Type<unknown> }> {
  // where the browser doesn't name the missing file, this one tells just as well whether there is a connection
  const file = missingFile(error) ?? import.meta.url;
  const mark = `vm.anew.${file}`;
  if (!isNotFetched(error) || sessionStorage.getItem(mark) || !(await isAnswered(file))) throw error;
  sessionStorage.setItem(mark, 'yes');
  // the page that is left keeps what was typed last only as long as its address stands
  dispatchEvent(new Event('beforeunload'));
  return { default: StartAnewPage };
}
