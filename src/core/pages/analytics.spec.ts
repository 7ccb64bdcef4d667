import { expect, it, vi } from 'vitest';
import { AnalyticsService } from './analytics';

it('reports to every tracker, even if one fails or is added late', () => {
  const warning = vi.spyOn(console, 'warn').mockReturnValue();
  const analytics = new AnalyticsService();
  const reports: string[] = [];
  analytics.add({
    view: () => {
      throw new Error('blocked');
    },
  });
  analytics.add({ view: (title) => reports.push(`first ${title}`), event: (category, action) => reports.push(`${action} on ${category}`) });
  analytics.trackView('RepairOrder');
  analytics.add({ view: (title) => reports.push(`late ${title}`) });
  analytics.trackEvent('Click', 'onCreateOrder');
  expect(reports).toEqual(['first RepairOrder', 'late RepairOrder', 'Click on onCreateOrder']);
  expect(warning).toHaveBeenCalledOnce();
});
