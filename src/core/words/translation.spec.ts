import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import english from '#texts/en';

const SOURCE = 'src';
const TRANSLATING = /\b(?:t|text|presentToast|alert|confirm|choose(?:Some)?|enter)\(/g;
const TOKEN = /'((?:\\.|[^'\\])*)'|"((?:\\.|[^"\\])*)"|`([^`$]*)`|[(){},]/g;

/** Finds the texts in calls of functions that translate, including both results of a `? :`. Questions have several texts. */
function textsIn(source: string, translating = TRANSLATING): string[] {
  const texts: string[] = [];
  for (const { index, 0: call } of source.matchAll(translating)) {
    let depth = 0;
    TOKEN.lastIndex = index + call.length;
    for (let token = TOKEN.exec(source); token; token = TOKEN.exec(source)) {
      const text = token[1] ?? token[2] ?? token[3];
      if (token[0] === '(') depth++;
      else if (token[0] === ')' && !depth--) break;
      else if (!depth && (token[0] === '{' || (token[0] === ',' && !/alert|confirm|choose/.test(call)))) break;
      const isCompared = /[!=]==?\s*$/.test(source.slice(0, token.index));
      if (text && !depth && !isCompared) texts.push(text.replace(/\\(.)/g, '$1'));
    }
  }
  return texts;
}

const files = readdirSync(SOURCE, { recursive: true, encoding: 'utf8' }).filter((name) => /(?<!\.spec)\.ts$|\.html$/.test(name));
const ofService = readdirSync('local-backend', { recursive: true, encoding: 'utf8' })
  .filter((name) => /(?<!\.spec)\.ts$/.test(name))
  .map((name) => readFileSync(`local-backend/${name}`, 'utf8'));
const onScreen = files.flatMap((name) => textsIn(readFileSync(`${SOURCE}/${name}`, 'utf8')));
// documents and messages for customers
const onPaper = ofService.flatMap((source) => textsIn(source, /\b(?:t|text)\(/g));
const texts = [...new Set([...onScreen, ...onPaper])].sort();
const refusals = ofService.flatMap((source) => textsIn(source, /\b(?:Naming)?Refusal\(/g));
const placeholders = (text: string) =>
  [...text.matchAll(/\{\{\s*(\w+)\s*\}\}/g)]
    .map(([, name]) => name)
    .sort()
    .join();

test.each(['ar', 'sp'])('%s.json has every text, with its placeholders', (code) => {
  const table = JSON.parse(readFileSync(`${SOURCE}/assets/language/${code}.json`, 'utf8')) as Record<string, string>;
  expect([...texts, ...refusals].filter((text) => !table[text])).toEqual([]);
  expect(Object.keys(table).filter((text) => placeholders(text) !== placeholders(table[text]!))).toEqual([]);
  expect(Object.keys(english).filter((text) => !table[text])).toEqual([]);
});

test('refusals that contain names or numbers have placeholders for them', () => {
  expect(ofService.flatMap((source) => source.match(/\bRefusal\(\s*`[^`]*\$\{.*/g) ?? [])).toEqual([]);
});

/** These files are shown before en.json is loaded, or if it can't be loaded. */
const FIRST = /^(core|blocks\/account|pages\/signin\/(intro|global-signin)|shell\/(no-internet|start))/;

test('en.json has no texts that are shown before it is loaded', () => {
  const first = files.filter((name) => FIRST.test(name)).flatMap((name) => textsIn(readFileSync(`${SOURCE}/${name}`, 'utf8')));
  expect(first.filter((text) => text in english)).toEqual([]);
});

test('a label is always written in the same way', () => {
  const ways: Record<string, string[]> = {};
  // texts that start with a lower-case letter are part of a sentence
  for (const text of texts.filter((value) => /^[A-Z].*[a-z]/.test(value)))
    (ways[text.toLowerCase().replace(/[\s.:!-]+/g, '')] ??= []).push(text);
  expect(Object.values(ways).filter(({ length }) => length > 1)).toEqual([]);
});

test('English texts are shown as they are in the code, except for codes and texts with a note for translators, such as "On (date)"', () => {
  expect(texts.filter((text) => text in english && /[a-z]/.test(text) && !/ \(\w+\)$/.test(text))).toEqual([]);
});

test('messages of the backend are translated in their exact spelling, even if a label differs', () => {
  const bare = (text: string) => text.toLowerCase().replace(/\W/g, '');
  const translations = JSON.parse(readFileSync(`${SOURCE}/assets/language/ar.json`, 'utf8')) as Record<string, string>;
  const labels = new Set(Object.keys(translations).map(bare));
  const messages = ofService.flatMap((source) => [...source.matchAll(/'((?:\w[^'\\]* ){3}[^'\\]*)'/g)].map(([, text]) => text!));
  expect(messages.filter((text) => labels.has(bare(text)) && !translations[text])).toEqual([]);
});
