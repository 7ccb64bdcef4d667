import js from '@eslint/js';
import angular from 'angular-eslint';
import ts from 'typescript-eslint';

const ionic = {
  regex: '^@ionic/angular$',
  allowTypeImports: true,
  message: 'Import from @ionic/angular/ion-…: the whole package would land in the first load.',
};

/**
 * Imports point down: shell → pages → blocks → rules → backend → core, and shell, pages, blocks → shared → core. What a floor may not
 * import, by its short way: "#pages/…".
 */
const FLOORS = {
  shell: [],
  pages: ['#shell/', '#pages/[^/]+/(?!dialogs$)'],
  blocks: ['#(shell|pages)/'],
  rules: ['#(shell|pages|blocks|shared)/', '@angular/', '@ionic/'],
  backend: ['#(shell|pages|blocks|shared|rules)/'],
  shared: ['#(shell|pages|blocks|rules|backend)/'],
  core: ['#(shell|pages|blocks|shared|rules|backend)/'],
};

const closed = (files, upwards, longWays) => ({
  files,
  rules: {
    '@typescript-eslint/no-restricted-imports': [
      'error',
      {
        patterns: [
          ionic,
          ...upwards.map((regex) => ({ regex: `^${regex}`, message: 'Imports point down: see the map in the README.' })),
          { regex: longWays, message: 'Name a file of another folder by its short way: "#core/words/dates".' },
        ],
      },
    ],
  },
});

const floors = Object.entries(FLOORS).flatMap(([floor, upwards]) => [
  closed([`src/${floor}/**/*.ts`], upwards, '^(\\.\\./){2}(?!local-backend/)'),
  // from these files a single step up leads into another area
  closed([`src/${floor}/*.ts`, `src/${floor}/*/*.ts`], upwards, '^\\.\\./(?!\\.\\./local-backend/)'),
]);

export default ts.config(
  { ignores: ['dist', 'node_modules', '.angular', '.cache', 'data', 'shots'] },
  {
    files: ['**/*.mjs'],
    extends: [js.configs.recommended],
    languageOptions: {
      globals: {
        process: 'readonly',
        console: 'readonly',
        setTimeout: 'readonly',
        fetch: 'readonly',
        URL: 'readonly',
        performance: 'readonly',
      },
    },
  },
  {
    files: ['**/*.ts'],
    extends: [js.configs.recommended, ...ts.configs.recommendedTypeChecked, ...angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    languageOptions: { parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname } },
    rules: {
      '@angular-eslint/component-class-suffix': 'off',
      '@angular-eslint/component-selector': 'off',
      '@angular-eslint/directive-selector': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
      '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: false }],
      // Playwright's fixtures take an empty pattern
      'no-empty-pattern': 'off',
      'no-restricted-syntax': [
        'error',
        {
          selector: 'ArrayExpression > SpreadElement > ArrayExpression, ObjectExpression > SpreadElement > ObjectExpression',
          message: 'Write the members plainly: inside of "...{ }" the compiler reports no misspelt ones.',
        },
      ],
      'no-restricted-properties': [
        'error',
        { object: 'window', property: 'open', message: 'Outside links go through openLink of core/screen/device.' },
      ],
    },
  },
  { files: ['**/*.html'], extends: [...angular.configs.templateRecommended, ...angular.configs.templateAccessibility] },
  ...floors,
  {
    files: ['local-backend/engine/*.ts'],
    // the worker thread starts with all rules of the service, and tests start with its sample data
    ignores: ['**/*-thread.ts', '**/testing.ts', '**/*.spec.ts'],
    rules: {
      '@typescript-eslint/no-restricted-imports': [
        'error',
        { patterns: [{ regex: '^\\.\\./', message: "The engine doesn't depend on the requests that it serves." }] },
      ],
    },
  },
);
