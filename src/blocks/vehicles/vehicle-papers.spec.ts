import { expect, it, vi } from 'vitest';
import { ReportedError } from '#core/backend/busy';
import { VehiclePapers } from './vehicle-papers';

const photo = 'data:image/png;base64,AAAA';

it('keeps stored pictures, and sends the others until they are stored', async () => {
  const upload = vi.fn<() => Promise<string>>().mockRejectedValue(new ReportedError('refused'));
  const papers = new VehiclePapers(upload);
  const vehicle = { rc_images: '/files/1/a.png,/files/1/b.png', insurance_images: null };
  papers.load(vehicle);
  expect(papers.differFrom(vehicle)).toBe(false);
  expect(await papers.send()).toBe(true);
  expect(upload).not.toHaveBeenCalled();

  papers.load(vehicle, [['/files/1/b.png'], [photo]]);
  expect(await papers.send()).toBe(false);
  upload.mockResolvedValue('/files/1/c.png');
  expect(await papers.send()).toBe(true);
  expect(papers.images()).toEqual({ rc_images: '/files/1/b.png', insurance_images: '/files/1/c.png' });
  expect(papers.differFrom(vehicle)).toBe(true);
});
