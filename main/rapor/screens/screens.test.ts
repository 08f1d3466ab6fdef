/*
 * Checks what screen reports share: the read-only context, the lookup of companies by code and the
 * cover. Each test calls `setUp` for its own core, books and build context of a 'sahip' user.
 */
import { expect, test } from 'vitest';
import { testBooks } from '../../testing/test-books.ts';
import { testCore } from '../../testing/test-core.ts';
import { createBuildContext } from '../definitions/build-context.ts';
import { readContext } from './read-context.ts';
import { companiesByCodes, screenCover } from './screen-document.ts';

async function setUp() {
  const core = await testCore();
  const books = testBooks(core.database);
  const { user } = await core.signedIn('sahip');
  return { books, ctx: createBuildContext(core.database.db, user, new Date(0), '1.0.0') };
}

test('a report reads as its user does, but may not edit or leave a trace', async () => {
  // `readContext` throws until `startScreenReports` has run, so the core has to be set up first.
  const read = readContext((await setUp()).ctx);
  expect([read.hasPermission('export'), read.hasPermission('edit')]).toEqual([true, false]);
  for (const write of [() => read.audit({}), () => read.emit('x', {}), () => read.afterCommit(() => {})])
    expect(write).toThrow('Analizler raporları salt okunurdur; kayıt değiştiremez.');
});

test('companies are named by their codes, each once, and are noted as touched', async () => {
  const { books, ctx } = await setUp();
  // BRK is made before ATL, so the order expected below can't come from the order of making.
  const ids = [books.company('BRK').id, books.company('ATL').id];
  expect(companiesByCodes(ctx, 'ATL, BRK,ATL,', 'Konsolidasyon').map(({ code }) => code)).toEqual([
    'ATL',
    'BRK',
  ]);
  expect(ctx.touchedCompanyIds()).toEqual(ids.sort());
  // Archived from the start, to show that it is refused in the same words as the unknown 'YOK'.
  books.company('ARŞ', 'arsiv');
  for (const code of ['YOK', 'ARŞ'])
    expect(() => companiesByCodes(ctx, `ATL,${code}`, 'Konsolidasyon')).toThrow(
      `Konsolidasyon: "${code}" kodlu şirket bulunamadı.`,
    );
});

test('a report made by a user of few companies doesn’t claim to tell of all', async () => {
  const { ctx } = await setUp();
  // Only the scope's `all` differs between the two covers; the company line is the first item.
  const subject = (all: boolean) =>
    screenCover({ ...ctx, scope: { ...ctx.scope, all } }, { period: '', run: '', source: '' }).items[0]
      ?.value;
  expect([subject(true), subject(false)]).toEqual(['Tüm şirketler', 'Yetkili olduğunuz şirketler']);
});
