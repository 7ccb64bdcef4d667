import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { Store } from './engine/store';
import { startForTest } from './engine/testing';
import { listedModels } from './makes';
import { Brand, Model } from './records/vehicles';

test('the list contains each model only once, and all have a vehicle class', () => {
  const names = listedModels.map((listedModel) =>
    [listedModel.vehicle_type, listedModel.brand_name, listedModel.model_name, listedModel.fuel_type].join(' ').toLowerCase(),
  );
  expect(names.filter((name, index) => names.indexOf(name) !== index)).toEqual([]);
  expect(listedModels.filter(({ vehicle_class_id }) => !vehicle_class_id)).toEqual([]);
});

test('missing makes and models are added to existing data, which otherwise stays unchanged', async () => {
  const file = join(mkdtempSync(join(tmpdir(), 'makes-')), 'test.db');
  const { app } = startForTest(undefined, file);
  await app.close();
  const old = new Store(file);
  const [volvo] = old.all(Brand, { brand_name: 'Volvo' });
  const [tata] = old.all(Brand, { brand_name: 'Tata' });
  const altroz = { model_name: 'Altroz', fuel_type: 'PETROL', brand_id: tata!.brand_id };
  for (const item of [...old.all(Model, { brand_id: volvo!.brand_id }), ...old.all(Model, altroz)]) old.remove(item.model_id);
  old.remove(volvo!.brand_id);
  // the garage has created the model itself meanwhile
  const { model_id } = old.add(Model, { ...altroz, model_name: 'ALTROZ', vehicle_type: 'CAR', garage_id: 1 });
  const kept = [...old.all(Brand), ...old.all(Model)];
  old.close();

  const { ask, signIn } = startForTest(undefined, file);
  const { headers } = await signIn('rajesh', '');
  const get = async <T>(address: string) => (await ask<T>(`GET user/vehicle/${address}garage_id=1`, undefined, headers)).body;
  const makes = await get<Brand[]>('brand/car/all?');
  expect(makes.map(({ brand_name }) => brand_name)).toContain('Volvo');
  expect(makes.at(-1)).toMatchObject({ brand_name: 'Other' });
  const models = await get<Model[]>(`brand/${tata!.brand_id}/model?`);
  expect(models.filter(({ model_name, fuel_type }) => /altroz/i.test(model_name!) && fuel_type === 'PETROL')).toMatchObject([{ model_id }]);

  const store = new Store(file);
  const now = [...store.all(Brand), ...store.all(Model)];
  expect(now).toEqual(expect.arrayContaining(kept));
  // one more than in the list, which is the garage's own
  expect(store.all(Model)).toHaveLength(listedModels.length + 1);
});

test('the name of a car consists of make, model and translated fuel; the make "Other" is omitted', async () => {
  const { ask, signIn } = startForTest();
  const { headers } = await signIn('abdullah');
  const makes = (await ask<Brand[]>('GET user/vehicle/brand/car/all', undefined, headers)).body;
  const named = async (brand_name: string) => {
    const { brand_id } = makes.find((make) => make.brand_name === brand_name)!;
    const input = { model_name: 'Aníbal', fuel_type: 'DIESEL', vehicle_type: 'CAR' };
    return (await ask<{ display_name: string }[]>(`POST admin/vehicle/model/${brand_id}`, input, headers)).body[0]!.display_name;
  };
  expect([await named('Tata'), await named('Other')]).toEqual(['Tata Aníbal ديزل', 'Aníbal ديزل']);
});
