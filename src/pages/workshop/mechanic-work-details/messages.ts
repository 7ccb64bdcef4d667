import { t } from '#core/words/translation';
import type { ActivityLog } from '#backend/technicians';
import type { WorkChoice } from '../work-choice';

type Job = Exclude<WorkChoice, { selectedType: 'PART' }>;

export function clockInMessage(job: Job): string {
  if (job.selectedType === 'GENERAL') return t('General service: clocked in successfully');
  if (job.selectedType === 'ORDER') return t('Order #{{number}}: clocked in successfully', { number: job.order.external_order_id });
  return t('{{name}}: clocked in successfully', { name: job.service.service_name });
}

/** Empty if the previous or the new work doesn't belong to an order. */
export function switchMessage({ type, service_name = '', external_order_id = '' }: ActivityLog, job: Job): string {
  if (type === 'GENERAL' || job.selectedType === 'GENERAL') return '';
  if (job.selectedType === 'SERVICE') {
    const name = job.service.service_name;
    return type === 'ORDER'
      ? t('Switched from order #{{former}} to {{name}}', { former: external_order_id, name })
      : t('Switched from {{former}} to {{name}}', { former: service_name, name });
  }
  const number = job.order.external_order_id;
  return type === 'ORDER'
    ? t('Switched from order #{{former}} to order #{{number}}', { former: external_order_id, number })
    : t('Switched from {{former}} to order #{{number}}', { former: service_name, number });
}

export function clockOutMessage({ type, service_name = '', external_order_id = '' }: ActivityLog): string {
  if (type === 'ORDER') return t('Order #{{number}}: clocked out successfully', { number: external_order_id });
  return type === 'SERVICE' ? t('{{name}}: clocked out successfully', { name: service_name }) : '';
}

/** The running work in one line. */
export function labelOf({ type, external_order_id, vehicle_name, service_name }: ActivityLog): string {
  return type === 'GENERAL' ? t('General') : `# ${external_order_id} ${(type === 'ORDER' ? vehicle_name : service_name) ?? ''}`;
}

/** The chosen work in one line. Its vehicle is shown next to it. */
export function labelOfChoice(choice: WorkChoice): string {
  switch (choice.selectedType) {
    case 'GENERAL':
      return t('General');
    case 'ORDER':
      return `# ${choice.order.external_order_id}`;
    case 'SERVICE':
      return `# ${choice.order.external_order_id} ${choice.service.service_name}`;
    case 'PART':
      return `# ${choice.order.external_order_id} ${choice.part.part_name} (${choice.part.quantity})`;
  }
}
