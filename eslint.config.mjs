import js from '@eslint/js';
import angular from 'angular-eslint';
import ts from 'typescript-eslint';

// Imports point one way: pages -> domain -> backend -> app/core, and pages, domain -> app/shared -> app/core.
const ionic = {
  regex: '^@ionic/angular$',
  allowTypeImports: true,
  message: 'Import from @ionic/angular/ion-…: the whole package would land in the first load.',
};
const closed = (files, ...regexes) => ({
  files: [files],
  rules: {
    '@typescript-eslint/no-restricted-imports': [
      'error',
      { patterns: [ionic, ...regexes.map((regex) => ({ regex, message: 'Imports point one way: see the map in the README.' }))] },
    ],
  },
});
const up = (folders) => `^(\\.\\./)+(${folders})`;
const otherArea = (steps) => `^(\\.\\./){${steps}}(?!\\.\\.)[\\w-]+/(?!dialogs$)`;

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
      'no-restricted-properties': [
        'error',
        { object: 'window', property: 'open', message: 'Outside links go through openLink of app/core.' },
      ],
    },
  },
  { files: ['**/*.html'], extends: [...angular.configs.templateRecommended, ...angular.configs.templateAccessibility] },
  closed('src/app/core/**/*.ts', up('shared/|shell/|backend/|domain/|pages/')),
  closed('src/app/shared/**/*.ts', up('shell/|app/shell/|backend/|domain/|pages/')),
  closed('src/app/shell/**/*.ts'),
  closed('src/backend/**/*.ts', up('app/shared/|app/shell/|domain/|pages/')),
  closed('src/domain/**/*.ts', up('app/shell/|pages/(?![\\w-]+/dialogs$)')),
  ...[1, 2, 3].map((depth) => closed(`src/pages/${'*/'.repeat(depth)}*.ts`, up('app/shell/'), otherArea(depth))),
);
