import { bare } from '#core/words/text';
import type { ComponentCategory } from '#backend/catalogue';

/** A category as trees show it. A leaf has no list of children; an empty list is a branch's. */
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
  /** 0 for the top. */
  level: number;
}

/** Whether the category's name holds the text, or that of a category below it. */
const leadsTo = ({ name, children }: CategoryTreeNode, search: string): boolean =>
  bare(name).includes(bare(search)) || !!children?.some((child) => leadsTo(child, search));

/** What is seen of a tree, from top to bottom. */
export const treeRows = (nodes: readonly CategoryTreeNode[], open: ReadonlySet<number>, search: string, level = 0): TreeRow[] =>
  nodes
    .filter((node) => leadsTo(node, search))
    .flatMap((node) => [{ node, level }, ...(open.has(node.id) ? treeRows(node.children ?? [], open, search, level + 1) : [])]);

/** The branches that must be open for every match to be seen. */
export const branchesTo = (nodes: readonly CategoryTreeNode[], search: string): number[] =>
  nodes.flatMap(({ id, children }) => (children?.some((child) => leadsTo(child, search)) ? [id, ...branchesTo(children, search)] : []));

const withAllBelow = (nodes: readonly CategoryTreeNode[]): CategoryTreeNode[] =>
  nodes.flatMap((node) => [node, ...withAllBelow(node.children ?? [])]);

/** Whether another category has the same name: parts and services name theirs, so that they belong to both. */
export function hasTwin(nodes: readonly CategoryTreeNode[], id: number): boolean {
  const all = withAllBelow(nodes);
  const name = all.find((node) => node.id === id)?.name;
  return all.some((node) => node.id !== id && node.name === name);
}

/** The branch in which a category stands; none for the top. */
export function branchOf(nodes: readonly CategoryTreeNode[], id: number): CategoryTreeNode | undefined {
  const holds = ({ children }: CategoryTreeNode) => children?.some((child) => child.id === id);
  return nodes.find(holds) ?? nodes.map(({ children }) => branchOf(children ?? [], id)).find(Boolean);
}
