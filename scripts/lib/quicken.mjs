import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const HOME = ['src/shell/tabs/tabs.page.ts', 'src/pages/dashboards/dashboard/dashboard.page.ts'];

/** What a build can't know: with which files the app starts, and that all of them are needed at once. Works on the built folder. */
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

  // Browsers compile a function when it is first called, one by one and on the thread that draws. Told so, they do it while loading.
  for (const file of new Set([...main, ...home])) {
    const path = join(folder, file);
    writeFileSync(path, `//# allFunctionsCalledOnLoad\n${readFileSync(path, 'utf8')}`);
  }

  // Whoever is signed in begins at home. Its files hang on each other: unnamed they would come in three steps, after the main file ran.
  // Its texts would come after that, too.
  const links = JSON.stringify([...home].filter((file) => !main.has(file)).map((href) => ({ rel: 'modulepreload', href })));
  const language = `/"language_code":"(\\w+)"/.exec(localStorage['vm.SYSTEM_LANGUAGE'])?.[1]??'en'`;
  const texts = `{rel:'preload',as:'fetch',crossOrigin:'',href:'assets/language/'+(${language})+'.json'}`;
  const add = `for(const link of [${texts},...${links}])document.head.append(Object.assign(document.createElement('link'),link))`;
  const script = `<script>if(localStorage['vm.GARAGE_INFO'])${add}</script>`;
  const index = join(folder, 'index.html');
  const base = '<base href="/">';
  writeFileSync(index, readFileSync(index, 'utf8').replace(base, base + script));
}
