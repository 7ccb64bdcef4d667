import { list, page, type Requests, unavailable } from './engine/answers';

export const technicians: Requests = {
  'GET oms/assignment': page('technician_assignments'),
  'GET oms/assignment/:user_id': page('technician_assignments'),
  'GET oms/assignment/unassigned': page('technician_assignments'),
  'POST oms/assignment/v2': unavailable,
  'GET oms/activity_log': page('technician_activity_logs'),
  'POST oms/activity_log': unavailable,
  'PUT oms/activity_log/switch/:id': unavailable,
  'PUT oms/activity_log/:id': unavailable,
  'GET oms/activity_log/summary': () => ({ time_spent_today: '0:00', time_spent_week: '0:00', time_spent_month: '0:00' }),
  'GET oms/activity_log/current_activity_summary': list(),
  'GET oms/activity_log/service_group': list(),
};
