import { expect, test } from 'vitest';
import { Router } from '../../router/router.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore } from '../../testing/test-core.ts';
import { LARGE_OFFICE } from './reader.ts';
import { registerReadingServices } from './services.ts';

test('the reading thread answers as the main thread does, and anew after a write', async () => {
  const core = await testCore({ onDisk: true });
  const owner = await core.signedIn('sahip');
  const books = testBooks(core.database);
  for (const code of ['ADA', 'BEL']) books.company(code);
  const small = await owner.call('ofis.portfoy', {});
  const home = await owner.call('genelbakis.ozet', {});
  for (let number = 2; number < LARGE_OFFICE; number++) books.company(`S${number}`, 'arsiv');

  expect(await owner.call('genelbakis.ozet', {})).toEqual(home);
  expect(await owner.call('ofis.portfoy', {})).toEqual(small);
  await expect(core.call('ofis.portfoy', {})).rejects.toMatchObject({ code: 'OTURUM_YOK' });
  expect(core.log.filter(({ level }) => level !== 'info')).toEqual([]);

  books.company('CAN');
  expect(await owner.call('genelbakis.ozet', {})).toMatchObject({ companyCount: 3 });
});

test('the reading thread has every operation that may be sent there', async () => {
  const { router, deps, sessions } = await testCore();
  const reading = new Router({ ...deps, sessions, clock: () => new Date() });
  registerReadingServices(reading);
  expect(router.readAsideNames().filter((name) => !reading.handles(name))).toEqual([]);
});
