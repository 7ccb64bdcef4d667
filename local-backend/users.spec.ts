/*
 * Exercises sign-in and staff management through requests to a test service, from the first code
 * to founding a garage, hiring, changing and deactivating. `signIn` yields a user's id and
 * headers, and those headers decide on whose behalf `ask` sends the next request. Its second
 * argument, like the `test-space` cookie, names a space for the data, so that a test can demote or
 * deactivate a known user such as `anita` without disturbing the others. Within a test, the steps
 * build on each other and can't be reordered.
 */
import { expect, test } from 'vitest';
import type { GarageUser } from './engine/accounts';
import { startForTest } from './engine/testing';
import type { Part, Service } from './records/catalogue';

const { ask, signIn } = startForTest();
/**
 * Answers carry the garages as one comma-separated string, which `userView` joins from `garages`.
 * It is absent for users who work in no garage.
 */
type User = Omit<GarageUser, 'garage_id'> & { garage_id?: string };

// The wrong attempts come before the right one, which shows that a failed attempt doesn't use up
// the code. Only the success does, so the identical request fails when it is repeated.
test('a code signs in to its account only once, and a wrong code never', async () => {
  const headers = { cookie: 'test-space=codes' };
  const phone = { mobile_number: '9845011223', country_phone_code: '91' };
  const otherCountry = { ...phone, country_phone_code: '966' };
  expect((await ask('POST auth/g/otp', phone, headers)).body).toBe(false);
  const [{ data: otp } = { data: '' }] = (await ask<{ data: string }[]>('GET _test/outbox', undefined, headers)).body;
  const notMatched = { status: 401, body: { status: 401, message: 'OTP not matched' } };
  // The correct digits are still at the end here, so a comparison that looked only at the ending
  // would be noticed.
  expect(await ask('POST auth/g/otp/9845011223', { ...phone, otp: '12' + otp }, headers)).toMatchObject(notMatched);
  // The right code fails with another country code, because it belongs to the combination of
  // country code and number.
  expect(await ask('POST auth/g/otp/9845011223', { ...otherCountry, otp }, headers)).toMatchObject(notMatched);
  expect(await ask('POST auth/g/otp/9845011223', { ...phone, otp }, headers)).toMatchObject({ status: 200, body: { created: false } });
  expect(await ask('POST auth/g/otp/9845011223', { ...phone, otp }, headers)).toMatchObject(notMatched);
});

test('a code is only mailed to the address of the account', async () => {
  // Stays open at the end, so that the two requests differ in nothing but the address.
  const request = 'GET auth/g/otp/email?mobile_number=9845011223&country_phone_code=91&email=';
  expect((await ask(request + 'thief@example.com')).status).toBe(400);
  expect((await ask(request + 'Rajesh@shreeganeshmotors.example')).status).toBe(200);
});

test('a new user registers one garage and owns it, even if the request is sent twice', async () => {
  const founder = await signIn({ mobile_number: '9000000001' }, 'founder');
  expect(founder.created).toBe(true);
  // The leading zero doesn't make it another number: 09000000001 finds the account that 9000000001
  // has just created.
  expect((await signIn({ mobile_number: '09000000001' }, 'founder')).created).toBe(false);

  const profile = { uuid: 'a1', garage_name: 'New', country_code: 'IN' };
  const founded = await ask<{ garage_id: number }>('POST customer/garage/', profile, founder.headers);
  expect((await ask('POST customer/garage/', profile, founder.headers)).body).toMatchObject({ garage_id: founded.body.garage_id });
  const signUp = { garage_id: founded.body.garage_id, user_id: founder.user_id, user_type: 'GARAGE_OWNER' };
  const stranger = await signIn({ mobile_number: '9000000002' }, 'founder');
  // The body names the founder, but `signUp` compares the creator of the garage with the user who
  // is signed in, so a copied `user_id` doesn't help.
  expect((await ask('POST user_token/sign_up', signUp, stranger.headers)).status).toBe(400);
  // The second round must not add anything: `signUp` collects garages and roles in sets, so the
  // user below has one garage and one role. The founder's session also has to survive the first
  // round, although `signUp` signs out devices when a user gets their first garage.
  for (let time = 0; time < 2; time++) expect((await ask('POST user_token/sign_up', signUp, founder.headers)).status).toBe(200);

  const { body } = await ask<User>(`GET customer/garage/user?user_id=${founder.user_id}`, undefined, founder.headers);
  expect(body).toMatchObject({ garage_id: String(signUp.garage_id), roles: 'GARAGE_OWNER' });
  const methods = await ask<unknown[]>(`GET oms//payment/method/${signUp.garage_id}`, undefined, founder.headers);
  expect(methods.body).toHaveLength(5);
  // without services and parts, the first order would be empty
  const details = `garage_id=${signUp.garage_id}`;
  const services = await ask<{ service_response_list: Service[] }>(`GET oms/service/v2/lucene?${details}`, undefined, founder.headers);
  const parts = await ask<{ part_response_list: Part[] }>(`GET oms/part/v3?${details}`, undefined, founder.headers);
  expect(services.body.service_response_list.map(({ service_name }) => service_name)).toContain('General service');
  expect(parts.body.part_response_list.map(({ part_name }) => part_name)).toContain('Brake pads');
  // a delivery is promised within working hours
  const deliveryTime = `GET customer/garage/${signUp.garage_id}/property/v1/name?property_name=defaultDeliveryTimeHour`;
  expect((await ask(deliveryTime, undefined, founder.headers)).body).toMatchObject({ property_value: '24' });
});

test('if registration is closed, only users who work in a garage can sign in or register another one', async () => {
  // The option applies to a whole service, so this test starts its own instead of using the shared
  // one.
  const service = startForTest(undefined, undefined, { isRegistrationClosed: true });
  // Only asks for a code. The refusal comes at this point already, before there is anything to
  // enter.
  const enter = async (mobile_number: string) =>
    (await service.ask('POST auth/g/otp', { mobile_number, country_phone_code: '91' }, { cookie: 'test-space=default' })).status;
  const { headers, user_id } = await service.signIn('imran');
  // The first number is unknown here, the second is that of `imran`, who works in a garage.
  expect([await enter('9000000001'), await enter('9845033445')]).toEqual([400, 200]);

  const anita = await service.signIn('anita');
  const register = async (who: object) => (await service.ask('POST customer/garage/', { garage_name: 'New' }, { ...who })).status;
  expect(await register(anita.headers)).toBe(200);
  const owner = await service.signIn('rajesh');
  expect((await service.ask('PUT customer/garage/user/update', { user_id, is_active: false }, owner.headers)).status).toBe(200);
  // After the deactivation, the same number is treated like an unknown one, and the session from
  // before can't be used to register a garage either.
  expect([await enter('9845033445'), await register(headers)]).toEqual([400, 403]);
});

test("a founder who was deactivated can't get back into the garage", async () => {
  const founder = await signIn({ mobile_number: '9000000031' }, 'handed over');
  const { body: founded } = await ask<{ garage_id: number }>('POST customer/garage/', { garage_name: 'New' }, founder.headers);
  const { garage_id } = founded;
  const signUp = async ({ headers }: typeof founder) => (await ask('POST user_token/sign_up', { garage_id }, headers)).status;
  expect(await signUp(founder)).toBe(200);
  const phone = { mobile_number: '9000000032', country_phone_code: '91' };
  // A second owner has to exist before the founder can be switched off, because `checkOwners`
  // refuses to leave a garage without one.
  await ask('POST users/', { ...phone, first_name: 'Meera', roles: ['GARAGE_OWNER'], garage_id }, founder.headers);
  const meera = await signIn(phone, 'handed over');
  const switchOff = { user_id: founder.user_id, is_active: false };
  expect((await ask('PUT customer/garage/user/update', switchOff, meera.headers)).status).toBe(200);
  const again = await signIn({ mobile_number: '9000000031' }, 'handed over');
  // Having created the garage isn't enough: `signUp` refuses if somebody else is active there, in
  // this case Meera.
  expect(await signUp(again)).toBe(400);
  expect((await ask(`GET oms/tags/all?garage_id=${garage_id}`, undefined, again.headers)).status).toBe(400);
});

test('staff can change their own profile, but not their rights', async () => {
  const { headers, user_id } = await signIn('imran', 'staff');
  // `changes` is spread last, so a case can replace the `user_id` and aim at somebody else.
  const update = (changes: object) => ask<User>('PUT customer/garage/user/update', { user_id, ...changes }, headers);
  expect((await update({ display_name: 'Imran S.' })).body).toMatchObject({ display_name: 'Imran S.', max_discount: 10 });
  // The first two cases touch members in `GRANTED`. The third has a harmless change but another
  // user's id, which must be that of a visible colleague: otherwise `findUser` would answer with
  // 404 instead.
  for (const changes of [{ roles: ['GARAGE_OWNER'] }, { max_discount: 100 }, { user_id: user_id - 1, display_name: 'x' }])
    expect(await update(changes)).toMatchObject({ status: 400, body: { message: 'Access denied please contact your Garage owner' } });
  expect((await ask('POST users/', { mobile_number: '9000000003', roles: ['GARAGE_OWNER'] }, headers)).status).toBe(400);
});

test("if a new colleague's number has an account already, the garage is added to it", async () => {
  const rajesh = await signIn('rajesh', 'colleague');
  const imran = await signIn('imran', 'colleague');
  const [first, second] = (
    await ask<User>(`GET customer/garage/user?user_id=${rajesh.user_id}`, undefined, rajesh.headers)
  ).body.garage_id!.split(',');
  const input = { garage_id: second, mobile_number: '9845033445', country_phone_code: '91', display_name: 'Other', roles: ['TECHNICIAN'] };
  const { body } = await ask<User>('POST users/', input, rajesh.headers);
  // The entered name and role are ignored, because `createUser` changes nothing but the garages of
  // somebody who already works elsewhere. The new garage goes to the end of the list.
  expect(body).toMatchObject({ user_id: imran.user_id, garage_id: `${first},${second}`, display_name: 'Imran Shaikh' });
  const again = { status: 400, body: { message: 'A staff member already has this mobile number' } };
  expect(await ask('POST users/', input, rajesh.headers)).toMatchObject(again);
});

test('a new colleague gets the entered name and roles, and can sign in', async () => {
  const { headers } = await signIn('anita', 'new colleague');
  const names = { first_name: 'Meera', last_name: 'Nair' };
  const phone = { mobile_number: '9000000007', country_phone_code: '91' };
  const { body } = await ask<User>('POST users/', { ...names, ...phone, roles: ['VIEW_ORDER', 'CREATE_ORDER'] }, headers);
  // Without an entered `display_name`, it is put together from the first and last name. The roles
  // are sent as an array but come back as one string.
  expect(body).toMatchObject({ ...names, display_name: 'Meera Nair', roles: 'VIEW_ORDER,CREATE_ORDER', is_active: true });
  expect(await signIn(phone, 'new colleague')).toMatchObject({ user_id: body.user_id, created: false });
});

test("the last owner of a garage can't lose the role or be deactivated", async () => {
  const anita = await signIn('anita', 'last owner');
  const rajesh = await signIn('rajesh', 'last owner');
  const update = ({ user_id, headers }: typeof anita, changes: object) =>
    ask('PUT customer/garage/user/update', { user_id, ...changes }, headers);
  // Anita may give up the role because Rajesh is still an owner. This makes him the last one for
  // the cases below.
  expect((await update(anita, { roles: ['VIEW_ORDER'] })).status).toBe(200);
  const refused = { status: 400, body: { message: 'A garage needs at least one owner' } };
  for (const changes of [{ roles: ['VIEW_ORDER'] }, { is_active: false }]) expect(await update(rajesh, changes)).toMatchObject(refused);
});

test('a deactivated user is signed out, and can join another garage without the rights and details from the previous one', async () => {
  const [owner, other, suresh] = [await signIn('rajesh', 'left'), await signIn('abdullah', 'left'), await signIn('suresh', 'left')];
  // Changes Suresh on behalf of the owner of his first garage, unless other headers are passed.
  const update = (changes: object, { headers } = owner) =>
    ask<User>('PUT customer/garage/user/update', { user_id: suresh.user_id, ...changes }, headers);
  // An empty change is accepted and answers with the current record.
  const { mobile_number, country_phone_code } = (await update({})).body;
  const clockIn = ({ headers }: typeof owner) => ask('POST oms/activity_log', { user_id: suresh.user_id, type: 'GENERAL' }, headers);
  expect((await clockIn(suresh)).status).toBe(200);
  // Leaves a pass code and an email address behind, which must not follow Suresh to the next
  // garage. Deactivating also ends the work that he has just started; otherwise he couldn't clock
  // in there later.
  expect((await update({ is_active: false, pass_code: 'OLD', email: 'owner@former.example' })).status).toBe(200);
  expect((await ask('GET oms/tags/all', undefined, suresh.headers)).body).toMatchObject({ status: 403, message: 'Inactive User' });
  const again = await signIn('suresh', 'left');
  expect((await ask('GET oms/tags/all?garage_id=1', undefined, again.headers)).status).toBe(400);
  // Switching himself on again doesn't bring back the garage.
  expect((await update({ is_active: true }, again)).body).not.toHaveProperty('garage_id');

  const phone = { mobile_number, country_phone_code };
  const hired = (await ask<User>('POST users/', { ...phone, first_name: 'S', roles: ['VIEW_ORDER'] }, other.headers)).body;
  expect(hired).toMatchObject({ user_id: suresh.user_id, is_active: true, roles: 'VIEW_ORDER' });
  expect(hired.pass_code).toBeUndefined();
  const garage_id = hired.garage_id!;
  // this session began before the garage added the number
  expect((await ask('GET oms/tags/all', undefined, again.headers)).status).toBe(401);
  // The former garage entered this address. If it were still stored after the hiring, that garage
  // could request codes for an account that now belongs to another one.
  const byMail = 'GET auth/g/otp/email?email=owner@former.example&country_phone_code=91&mobile_number=';
  expect((await ask(byMail + mobile_number, undefined, owner.headers)).status).toBe(400);
  const renamed = { display_name: 'S. Rao', mobile_number: '9000000031' };
  await update({ ...renamed, garage_id }, other);
  const { body: colleagues } = await ask<User[]>('GET customer/garage/user?garage_id=1', undefined, owner.headers);
  const { body: shown } = await ask<User>(`GET customer/garage/user?garage_id=1&user_id=${suresh.user_id}`, undefined, owner.headers);
  // The first garage keeps seeing the name, number and role from its own time, not what the next
  // garage has just entered.
  expect(shown).toMatchObject({ display_name: 'Suresh Gowda', mobile_number, is_active: false, roles: 'TECHNICIAN', garage_id: '1' });
  expect(colleagues.find(({ user_id }) => user_id === suresh.user_id)).toEqual(shown);
  // only the next garage can see the new work
  expect((await clockIn(other)).status).toBe(200);
  const now = `GET oms/activity_log/current_activity_summary?user_ids=${suresh.user_id}&garage_id=`;
  expect((await ask(now + '1', undefined, owner.headers)).body).toEqual([]);
  expect((await ask(now + garage_id, undefined, other.headers)).body).toMatchObject([{ user_id: suresh.user_id }]);
  // Refused by `checkEmployer` while Suresh works in the other garage. He can be rehired once that
  // garage has deactivated him too.
  expect((await update({ is_active: true, roles: ['TECHNICIAN'] })).status).toBe(400);
  await update({ is_active: false, garage_id }, other);
  // a form sends everything that it shows
  const form = { display_name: 'Suresh G.', mobile_number, roles: ['TECHNICIAN'], garage_id: 1 };
  // As he stays inactive, the new name is stored only among the details that this garage
  // remembers, not in the account.
  expect((await update({ ...form, is_active: false })).body).toMatchObject({ display_name: 'Suresh G.', mobile_number });
  const back = await update({ ...form, is_active: true });
  // The form repeats the remembered "Suresh G." and the old number, so both count as unchanged and
  // the account keeps "S. Rao" and 9000000031. The roles are left out of that comparison, so they
  // are applied.
  expect(back.body).toMatchObject({ ...renamed, garage_id: '1', roles: 'TECHNICIAN', is_active: true });
});

test('when a mistyped phone number is corrected, everybody who signed in with either number is signed out', async () => {
  const owner = await signIn('anita', 'mistyped');
  const [wrong, right] = ['9000000021', '9000000022'].map((mobile_number) => ({ mobile_number, country_phone_code: '91' }));
  // Creates an account without a garage, which the next request turns into Meera's.
  const stranger = await signIn(wrong!, 'mistyped');
  const { body: meera } = await ask<User>('POST users/', { ...wrong, first_name: 'Meera', roles: ['VIEW_ORDER'] }, owner.headers);
  expect((await ask('GET oms/tags/all', undefined, stranger.headers)).status).toBe(401);
  // The guest gets into Meera's account through the wrong number, while the right one opens a
  // separate new account.
  const [guest, early] = [await signIn(wrong!, 'mistyped'), await signIn(right!, 'mistyped')];
  // Signs out both for different reasons: the guest because the number of Meera's account changes,
  // the other because `freeNumber` removes the account that occupied the right number.
  expect((await ask('PUT customer/garage/user/update', { user_id: meera.user_id, ...right }, owner.headers)).status).toBe(200);
  for (const { headers } of [guest, early]) expect((await ask('GET oms/tags/all', undefined, headers)).status).toBe(401);
  expect((await signIn(right!, 'mistyped')).user_id).toBe(meera.user_id);
});

test('a code that was sent to a stranger becomes invalid when a garage adds the phone number', async () => {
  const owner = await signIn('anita', 'early code');
  const number = { mobile_number: '9000000023', country_phone_code: '91' };
  const query = new URLSearchParams({ ...number, email: 'thief@example.com' });
  // No account has this number yet, so there is no stored address that the entered one would have
  // to match.
  await ask(`GET auth/g/otp/email?${query}`, undefined, owner.headers);
  const [{ data: otp } = { data: '' }] = (await ask<{ data: string }[]>('GET _test/outbox', undefined, owner.headers)).body;
  await ask('POST users/', { ...number, first_name: 'Meera', roles: ['VIEW_ORDER'] }, owner.headers);
  // Number and code are both correct, so only the addition by the garage can be the reason for the
  // refusal.
  expect((await ask('POST auth/g/otp/9000000023', { ...number, otp }, owner.headers)).status).toBe(401);
});

test('old combined roles are split into the current ones', async () => {
  const { headers, user_id } = await signIn('kavitha', 'roles');
  // The body is empty because the roles are taken from the stored record. `splitRoles` doesn't
  // return the user, hence the request after it.
  await ask(`PUT customer/garage/user/roles/${user_id}`, {}, headers);
  const { body } = await ask<User>(`GET customer/garage/user?user_id=${user_id}`, undefined, headers);
  // Sorted first, so that the test doesn't depend on the order in which the roles are split.
  expect(body.roles!.split(',').sort().join()).toBe(
    'CANCEL_ORDER,CREATE_INVENTORY,CREATE_ORDER,EDIT_INVENTORY,EDIT_ORDER,VIEW_INVENTORY,VIEW_ORDER',
  );
});
