import { toSearchable } from '#core/words/text';
import type { ComponentCategory } from '#backend/catalogue';

/** A category in a tree. `children` is null for a leaf. An empty list means a branch without subcategories. */
export interface CategoryTreeNode {
  id: number;
  name: string;
  children: CategoryTreeNode[] | null;
}

export const toTreeNode = (category: ComponentCategory): CategoryTreeNode => ({
  id: category.component_category_id,
  name: category.component_category_name,
  children: category.sub_category_list?.map(toTreeNode) ?? null,
});

export interface TreeRow {
  node: CategoryTreeNode;
  /** 0 for the top level. */
  level: number;
}

/** Whether the name of the category, or of a category below it, contains the text. */
const leadsTo = ({ name, children }: CategoryTreeNode, search: string): boolean =>
  toSearchable(name).includes(toSearchable(search)) || !!children?.some((child) => leadsTo(child, search));

/** The visible rows of a tree, from top to bottom. */
export const treeRows = (nodes: readonly CategoryTreeNode[], open: ReadonlySet<number>, search: string, level = 0): TreeRow[] =>
  nodes
    .filter((node) => leadsTo(node, search))
    .flatMap((node) => [{ node, level }, ...(open.has(node.id) ? treeRows(node.children ?? [], open, search, level + 1) : [])]);

/** The ids of the branches that have to be expanded to show all matches. */
export const branchesTo = (nodes: readonly CategoryTreeNode[], search: string): number[] =>
  nodes.flatMap(({ id, children }) => (children?.some((child) => leadsTo(child, search)) ? [id, ...branchesTo(children, search)] : []));

const withAllBelow = (nodes: readonly CategoryTreeNode[]): CategoryTreeNode[] =>
  nodes.flatMap((node) => [node, ...withAllBelow(node.children ?? [])]);

/** Whether another category has the same name. Parts and services contain only the name of their category, so they belong to both. */
export function hasSameName(nodes: readonly CategoryTreeNode[], id: number): boolean {
  const all = withAllBelow(nodes);
  const name = all.find((node) => node.id === id)?.name;
  return all.some((node) => node.id !== id && node.name === name);
}

/** The branch that contains a category. Undefined for the top level. */
export function branchOf(nodes: readonly CategoryTreeNode[], id: number): CategoryTreeNode | undefined {
  const contains = ({ children }: CategoryTreeNode) => children?.some((child) => child.id === id);
  return nodes.find(contains) ?? nodes.map(({ children }) => branchOf(children ?? [], id)).find(Boolean);
}
