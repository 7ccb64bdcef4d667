import type { Checklist, ChecklistRequest } from '#backend/checklists';

/** The request that duplicates a checklist. Sections without checkpoints are left out. */
export const copyOf = ({ check_list_type, check_list_type_enum, check_list_group_list: sections }: Checklist): ChecklistRequest => ({
  type: `${check_list_type}-copy`,
  check_list_type_enum,
  ...(sections?.length && {
    groups: sections.flatMap(({ group_name, check_list_task_list: checkpoints = [] }) =>
      checkpoints.length
        ? { group_name, tasks: checkpoints.map(({ task_desc, data_type, options }) => ({ task_desc, data_type, options })) }
        : [],
    ),
  }),
});
