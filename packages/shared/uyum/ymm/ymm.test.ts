/*
 * Pins the order in which an item's obstacles are reported, the treatment of unknown amounts in a
 * sum, and the link between bound lines and the communiqué's list. The first two tests work on
 * small literal inputs; the last one reads the real tables.
 */
import { expect, test } from 'vitest';
import { YMM_KALEM_BAGLARI } from './bindings.ts';
import { evaluateYmmKalem, summarize, type YmmDeclared, type YmmModuleResult } from './evaluate.ts';

test('the first thing that is missing decides about an item', () => {
  const bound = { module: 'fikri-hak', note: null } as const;
  const paper: YmmDeclared = { declaredMinor: 700, docState: 'var', docRef: 'Patent 3' };
  // Each row changes only what it names in an otherwise ready item of 700. The rows that break two
  // rules at once fix the precedence: 701 with a missing paper is `tutar_farkli`, and so is 701
  // with a partial result.
  const cases: [YmmModuleResult['status'], number | null, Partial<YmmDeclared>, string][] = [
    ['hesaplandi', 700, {}, 'hazir'],
    ['hesaplandi', 0, { declaredMinor: 0 }, 'hazir'],
    ['hesaplandi', 700, { declaredMinor: null }, 'beyan_girilmedi'],
    ['kayit_yok', null, {}, 'modul_sonucu_yok'],
    ['hesaplanamadi', null, { declaredMinor: 0 }, 'modul_sonucu_yok'],
    ['hesaplandi', 701, { docState: 'bekliyor' }, 'tutar_farkli'],
    ['kismi', 701, {}, 'tutar_farkli'],
    ['hesaplandi', 700, { docRef: '  ' }, 'belge_bekliyor'],
    ['hesaplandi', 700, { docState: 'bekliyor' }, 'belge_bekliyor'],
    ['kismi', 700, {}, 'belge_bekliyor'],
  ];
  // The inputs stand on both sides of the comparison so that a failure shows which row it came
  // from.
  for (const [status, amountMinor, declared, verdict] of cases)
    expect([
      status,
      amountMinor,
      declared,
      evaluateYmmKalem(bound, { status, amountMinor }, { ...paper, ...declared }).verdict,
    ]).toEqual([status, amountMinor, declared, verdict]);
  // Without a module the verdict stays the same, so these two cases tell the items apart by
  // `ready` alone.
  const byHand = (declared: YmmDeclared) =>
    evaluateYmmKalem({ module: null, note: null }, { status: 'modul_yok', amountMinor: null }, declared);
  expect(byHand(paper)).toMatchObject({ verdict: 'eslesme_yok', ready: true });
  expect(byHand({ ...paper, docState: 'istendi' })).toMatchObject({ verdict: 'eslesme_yok', ready: false });
  // Under a ceiling of 800, the declared 700 is accepted although it isn't equal; 801 exceeds it
  // by exactly 1.
  const upTo = { status: 'hesaplandi', amountMinor: 800, atMost: true } as const;
  expect(evaluateYmmKalem(bound, upTo, paper)).toMatchObject({
    verdict: 'hazir',
    message: expect.stringContaining('en çok'),
  });
  expect(evaluateYmmKalem(bound, upTo, { ...paper, declaredMinor: 801 }).differenceMinor).toBe(1);
});

test('an unknown part is never a zero, and a partial one keeps the sum from being whole', () => {
  // Deriving the parameter type from `summarize` spares the test a second declaration of a part.
  const sum = (...parts: Parameters<typeof summarize>[0]) => summarize(parts, 'Toplam.', 'fikri-hak');
  expect(sum()).toMatchObject({ status: 'kayit_yok', amountMinor: null });
  expect(sum({ minor: null })).toMatchObject({ status: 'hesaplanamadi', amountMinor: null });
  expect(sum({ minor: 0 }, { minor: 30 })).toMatchObject({ status: 'hesaplandi', amountMinor: 30 });
  expect(sum({ minor: 40 }, { minor: null })).toMatchObject({
    status: 'kismi',
    amountMinor: 40,
    basis: 'Toplam. 2 kayıt, bunlardan 1 tanesi hesaplanamadı.',
  });
  expect(sum({ minor: 40, partial: true })).toMatchObject({ status: 'kismi', amountMinor: 40 });
});

// Guards against a mistyped id, which `kalemOf` would otherwise show as a name without any error.
test('every item is a line of the communiqué’s list', async () => {
  const { KALEM_TANIMI } = await import('../teblig49/items.ts');
  expect(YMM_KALEM_BAGLARI.filter(({ kalemId }) => !KALEM_TANIMI.has(kalemId))).toEqual([]);
});
