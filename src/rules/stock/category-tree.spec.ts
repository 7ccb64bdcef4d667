import { expect, it } from 'vitest';
import type { ComponentCategory } from '#backend/catalogue';
import { branchesTo, branchOf, hasSameName, toTreeNode, treeRows } from './category-tree';

const category = (id: number, name: string, sub_category_list?: ComponentCategory[]): ComponentCategory => ({
  component_category_id: id,
  component_category_name: name,
  sub_category_list,
});
const tree = [
  category(1, 'Engine', [category(2, 'Oils', [category(3, 'Engine Oil'), category(4, 'Gear')]), category(5, 'Belts')]),
  category(6, 'OIL FILTER'),
  category(7, 'Brakes', [category(8, 'Discs')]),
].map(toTreeNode);

const seen = (open: number[], search = '') =>
  treeRows(tree, new Set(open), search).map(({ node, level }) => `${'-'.repeat(level)}${node.name}`);

it('shows expanded branches, and in a search only matches and the branches that contain them', () => {
  expect(seen([])).toEqual(['Engine', 'OIL FILTER', 'Brakes']);
  expect(seen([1])).toEqual(['Engine', '-Oils', '-Belts', 'OIL FILTER', 'Brakes']);
  expect(seen(branchesTo(tree, 'oil'), 'oil')).toEqual(['Engine', '-Oils', '--Engine Oil', 'OIL FILTER']);
  expect(seen(branchesTo(tree, 'disc'), 'disc')).toEqual(['Brakes', '-Discs']);
  expect(seen(branchesTo(tree, 'tyre'), 'tyre')).toEqual([]);
});

it('finds the branch that contains a category', () => {
  expect([4, 2, 6].map((id) => branchOf(tree, id)?.name)).toEqual(['Oils', 'Engine', undefined]);
});

it('finds categories that share their name with another one', () => {
  const nodes = [...tree, toTreeNode(category(9, 'Wheels', [category(10, 'Belts')]))];
  expect([5, 10, 9, 11].map((id) => hasSameName(nodes, id))).toEqual([true, true, false, false]);
});
