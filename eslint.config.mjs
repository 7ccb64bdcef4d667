import js from '@eslint/js';
import angular from 'angular-eslint';
import ts from 'typescript-eslint';

const ionic = {
  regex: '^@ionic/angular$',
  allowTypeImports: true,
  message: 'Import from @ionic/angular/ion-…, otherwise the app loads the whole package at the start.',
};

/**
 * The layers of the app, each with patterns of the imports that it may not use. Imports only go from higher to lower layers: shell → pages
 * → blocks → rules → backend → core, and shell, pages, blocks → shared → core. Areas of `pages` only import the `dialogs.ts` of each other.
 */
const LAYERS = {
  shell: [],
  pages: ['#shell/', '#pages/[^/]+/(?!dialogs$)'],
  blocks: ['#(shell|pages)/'],
  rules: ['#(shell|pages|blocks|shared)/', '@angular/', '@ionic/'],
  backend: ['#(shell|pages|blocks|shared|rules)/'],
  shared: ['#(shell|pages|blocks|rules|backend)/'],
  core: ['#(shell|pages|blocks|shared|rules|backend)/'],
};

/** `relativePaths` is a pattern of relative paths that lead into another folder, for which there is a short path. */
const restrictImports = (files, forbidden, relativePaths) => ({
  files,
  rules: {
    '@typescript-eslint/no-restricted-imports': [
      'error',
      {
        patterns: [
          ionic,
          ...forbidden.map((regex) => ({ regex: `^${regex}`, message: 'Imports only go to lower layers, see the list in the README.' })),
          { regex: relativePaths, message: 'Import files of other folders by their short path: "#core/words/dates".' },
        ],
      },
    ],
  },
});

const layers = Object.entries(LAYERS).flatMap(([layer, forbidden]) => [
  restrictImports([`src/${layer}/**/*.ts`], forbidden, '^(\\.\\./){2}(?!local-backend/)'),
  // for these files, the folder above already belongs to another area
  restrictImports([`src/${layer}/*.ts`, `src/${layer}/*/*.ts`], forbidden, '^\\.\\./(?!\\.\\./local-backend/)'),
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
      // Playwright's fixtures need an empty pattern if they use no other fixture
      'no-empty-pattern': 'off',
      'no-restricted-syntax': [
        'error',
        {
          selector: 'ArrayExpression > SpreadElement > ArrayExpression, ObjectExpression > SpreadElement > ObjectExpression',
          message: 'Write the members without "...{ }" or "...[ ]" around them. Within it, the compiler doesn\'t report misspelt ones.',
        },
      ],
      'no-restricted-properties': [
        'error',
        { object: 'window', property: 'open', message: 'Open links to other sites with openLink of core/screen/device.' },
      ],
    },
  },
  { files: ['**/*.html'], extends: [...angular.configs.templateRecommended, ...angular.configs.templateAccessibility] },
  ...layers,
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
