import { expect, it, vi } from 'vitest';
import { ReportedError } from '#core/backend/busy';
import { VehiclePapers } from './vehicle-papers';

const photo = 'data:image/png;base64,AAAA';

it('uploads only pictures that are not stored yet, and retries failed ones', async () => {
  const upload = vi.fn<() => Promise<string>>().mockRejectedValue(new ReportedError('refused'));
  const papers = new VehiclePapers(upload);
  const vehicle = { rc_images: '/files/1/a.png,/files/1/b.png', insurance_images: null };
  papers.load(vehicle);
  expect(papers.isEdited()).toBe(false);
  expect(await papers.send()).toBe(true);
  expect(upload).not.toHaveBeenCalled();

  papers.load(vehicle, [['/files/1/b.png'], [photo]]);
  expect(await papers.send()).toBe(false);
  upload.mockResolvedValue('/files/1/c.png');
  expect(await papers.send()).toBe(true);
  expect(papers.images()).toEqual({ rc_images: '/files/1/b.png', insurance_images: '/files/1/c.png' });
  expect(papers.isEdited()).toBe(true);
});

it('returns only papers whose pictures the user has changed, including pictures that colleagues have added', () => {
  const papers = new VehiclePapers(vi.fn());
  papers.load({ rc_images: 'a,b' });
  papers.certificate.remove(papers.certificate.pictures()[0]!);
  expect(papers.images()).toEqual({ rc_images: 'b' });
  papers.follow({ rc_images: 'a,b,c', insurance_images: 'd' });
  expect(papers.images()).toEqual({ rc_images: 'b,c' });
  expect(papers.sources()).toEqual([['b', 'c'], ['d']]);
  for (const picture of papers.insurance.pictures()) papers.insurance.remove(picture);
  expect(papers.images()).toEqual({ rc_images: 'b,c', insurance_images: '' });
});
