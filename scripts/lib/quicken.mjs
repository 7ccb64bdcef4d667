import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const HOME = ['src/shell/tabs/tabs.page.ts', 'src/pages/dashboards/dashboard/dashboard.page.ts'];

/**
 * Improves the built app in `folder`: the browser compiles the first files earlier and loads them at the same time. The build tool can't do
 * this, because it doesn't know which pages the app starts with.
 */
export function quicken(folder) {
  const stats = join(folder, 'stats.json');
  const { outputs } = JSON.parse(readFileSync(stats, 'utf8'));
  rmSync(stats);
  const withImports = (files, found = new Set()) => {
    for (const file of files) {
      if (found.has(file)) continue;
      found.add(file);
      const imports = outputs[file].imports.filter(({ kind }) => kind === 'import-statement');
      withImports(
        imports.map(({ path }) => path),
        found,
      );
    }
    return found;
  };
  const main = withImports(Object.keys(outputs).filter((file) => outputs[file].entryPoint === 'src/main.ts'));
  const home = withImports(HOME.map((page) => Object.keys(outputs).find((file) => page in outputs[file].inputs)));

  // Browsers compile each function at its first call, which blocks rendering. This comment makes them compile all functions while loading.
  for (const file of new Set([...main, ...home])) {
    const path = join(folder, file);
    writeFileSync(path, `//# allFunctionsCalledOnLoad\n${readFileSync(path, 'utf8')}`);
  }

  // The app starts with the home page if the user is signed in. Its files import each other, so without these links the browser would load
  // them in three steps, after the main file has run. The texts of the user's language would be loaded even later.
  const links = JSON.stringify([...home].filter((file) => !main.has(file)).map((href) => ({ rel: 'modulepreload', href })));
  const language = `/"language_code":"(\\w+)"/.exec(localStorage['vm.SYSTEM_LANGUAGE'])?.[1]??'en'`;
  const texts = `{rel:'preload',as:'fetch',crossOrigin:'',href:'assets/language/'+(${language})+'.json'}`;
  const add = `for(const link of [${texts},...${links}])document.head.append(Object.assign(document.createElement('link'),link))`;
  const script = `<script>if(localStorage['vm.GARAGE_INFO'])${add}</script>`;
  const index = join(folder, 'index.html');
  const base = '<base href="/">';
  writeFileSync(index, readFileSync(index, 'utf8').replace(base, base + script));
}
