import { signal } from '@angular/core';
import { expect, it } from 'vitest';
import { ReportedError } from '#core/backend/busy';
import { type ListPage, PagedList, searchList } from './paged-list';

/** The test decides when each request gets its response. */
function listWithRequests() {
  const requests: { page: number; respond: (rows: string[], last?: boolean) => void; fail: () => void }[] = [];
  const list = new PagedList<string>(
    (page) =>
      new Promise<ListPage<string>>((resolve, reject) =>
        requests.push({ page, respond: (rows, last = false) => resolve({ rows, last }), fail: () => reject(new ReportedError()) }),
      ),
  );
  return { list, requests };
}
const settled = () => new Promise((resolve) => setTimeout(resolve));

it('ignores a late response to a previous query', async () => {
  const { list, requests } = listWithRequests();
  void list.reload();
  void list.reload();
  requests[1]!.respond(['new'], true);
  await settled();
  requests[0]!.respond(['old']);
  await settled();
  expect(list.rows()).toEqual(['new']);
  expect(list.hasMore()).toBe(false);
});

it('requests a failed page again and skips none', async () => {
  const { list, requests } = listWithRequests();
  void list.reload();
  requests[0]!.respond(['a']);
  await settled();
  void list.more();
  void list.more();
  requests[1]!.fail();
  await settled();
  expect([list.failed(), list.rows()]).toEqual([true, ['a']]);
  void list.more();
  requests[2]!.respond(['b'], true);
  await settled();
  expect(requests.map(({ page }) => page)).toEqual([0, 1, 1]);
  expect(list.rows()).toEqual(['a', 'b']);
});

it('shows each row exactly once, even if others change the list', async () => {
  let stored = 'abcdefg';
  const load = (page: number) => {
    const rows = [...stored].slice(2 * page, 2 * page + 2).map((name) => ({ name }));
    return Promise.resolve({ rows, last: 2 * page + 2 >= stored.length, total: stored.length });
  };
  const list = new PagedList(load, { id: 'name' });
  const shown = () => list.rows().map(({ name }) => name);
  await list.reload();
  await list.more();
  // the third page now starts with "g"
  stored = 'bdefg';
  await list.more();
  expect(shown()).toEqual([...'abcdefg']);

  stored = 'abcdefg';
  await list.reload();
  stored = 'xabcdefg';
  while (list.hasMore()) await list.more();
  expect(shown()).toEqual([...'abcdefg']);
});

it('keeps the rows while they are reloaded', async () => {
  const { list, requests } = listWithRequests();
  void list.reload();
  requests[0]!.respond(['a', 'b'], true);
  await settled();
  void list.reload({ keepRows: true });
  expect(list.rows()).toEqual(['a', 'b']);
  requests[1]!.respond([], true);
  await settled();
  expect(list.empty()).toBe(true);
});

it('uses the same query for all pages, even if the search text changes', async () => {
  let typed = 'brake';
  const requested: string[] = [];
  const load = (page: number, query: string) => {
    requested.push(`${query} ${page}`);
    return Promise.resolve({ rows: [query], last: page === 2, next: page + 1 });
  };
  const list = new PagedList(load, { query: () => typed });
  await list.reload();
  typed = 'br';
  await list.more();
  await list.more();
  expect(requested).toEqual(['brake 0', 'brake 1', 'brake 2']);
  await list.reload();
  expect(requested.at(-1)).toBe('br 0');
});

it('refreshes all loaded pages, and keeps them if that fails', async () => {
  let stored = 'abcdef';
  let isDown = false;
  const list = new PagedList((page) => {
    const rows = [...stored].slice(2 * page, 2 * page + 2).map((name) => ({ name }));
    return isDown ? Promise.reject(new ReportedError()) : Promise.resolve({ rows, last: 2 * page + 2 >= stored.length });
  });
  const shown = () => list.rows().map(({ name }) => name);
  await list.reload();
  await list.more();
  stored = 'Abcef';
  await list.refresh();
  expect(shown()).toEqual([...'Abce']);
  isDown = true;
  await list.refresh();
  expect([shown(), list.loading(), list.failed()]).toEqual([[...'Abce'], false, false]);
  isDown = false;
  await list.more();
  expect(shown()).toEqual([...'Abcef']);
});

it("keeps a new row at the top, even if the pending response doesn't include it", async () => {
  const { list, requests } = listWithRequests();
  void list.reload();
  list.addFirst('made');
  expect(list.rows()).toEqual(['made']);
  requests[0]!.respond(['old'], true);
  requests[1]!.respond(['made', 'old'], true);
  await settled();
  expect(list.rows()).toEqual(['made', 'old']);
  list.addFirst('next');
  expect([list.rows(), requests.length]).toEqual([['next', 'made', 'old'], 2]);
});

it.each([
  // the list contains the numbers 1022 to 1001
  ['1014', ['PO-1014'], false],
  ['po-1003', [], true],
  ['# 10 14', ['PO-1014'], false],
  ['101', ['PO-1019', 'PO-1018', 'PO-1017', 'PO-1016', 'PO-1015', 'PO-1014', 'PO-1013'], true],
  ['Bolt', ['PO-1022 Bolt & Sons'], false],
  ['', undefined, false],
])('a search for %j finds %j, and loads more: %j', async (query, found, loadsMore) => {
  const names = Array.from({ length: 22 }, (_, index) => `PO-${1022 - index}${index ? '' : ' Bolt & Sons'}`);
  const list = new PagedList((page) => Promise.resolve({ rows: names.slice(10 * page, 10 * page + 10), last: page === 2 }));
  await list.reload();
  const search = searchList(list, signal(query), (name) => name);
  expect([search.shown(), search.goesOn()]).toEqual([found ?? names.slice(0, 10), loadsMore]);
});
