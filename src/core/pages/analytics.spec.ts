import { expect, it, vi } from 'vitest';
import { AnalyticsService } from './analytics';

it('reports to every tracker, even if one fails or is added late', () => {
  const warning = vi.spyOn(console, 'warn').mockReturnValue();
  const analytics = new AnalyticsService();
  const heard: string[] = [];
  analytics.add({
    view: () => {
      throw new Error('blocked');
    },
  });
  analytics.add({ view: (title) => heard.push(`first ${title}`), event: (category, action) => heard.push(`${action} on ${category}`) });
  analytics.trackView('RepairOrder');
  analytics.add({ view: (title) => heard.push(`late ${title}`) });
  analytics.trackEvent('Click', 'onCreateOrder');
  expect(heard).toEqual(['first RepairOrder', 'late RepairOrder', 'Click on onCreateOrder']);
  expect(warning).toHaveBeenCalledOnce();
});
