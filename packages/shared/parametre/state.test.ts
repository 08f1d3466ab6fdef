/*
 * Checks how a stored row becomes a state, and how references become a short text or the one line
 * under a result. The state cases are a table; the two text functions share one list of
 * references, each of which takes a different path.
 */
import { expect, test } from 'vitest';
import { describeParameterUse, parameterRefStateText, parameterStateKind } from './state.ts';
import { type ParameterRef, paramRef } from './versions.ts';

test.each([
  ['pasif', 'duzenlenmis', 'onayli', 'pasif'],
  ['dogrulanmali', 'duzenlenmis', 'dogrulanmali', 'dogrulanmali'],
  ['onayli', 'duzenlenmis', 'onayli', 'duzenlenmis'],
  ['onayli', 'yerlesik', 'onayli', 'onayli'],
  ['onayli', 'yerlesik', 'kaynakli', 'yerlesik'],
  ['onayli', 'paket', 'kaynakli', 'paket'],
  ['onayli', 'kullanici', 'kaynakli', 'onayli'],
] as const)('%s, %s and %s read as %s', (status, sourceKind, verification, kind) => {
  expect(parameterStateKind({ status, sourceKind, verification })).toBe(kind);
});

const ref = (code: string, rest: Partial<ParameterRef>): ParameterRef => ({
  code,
  value: '1',
  status: 'ONAYLI',
  basis: 'Kanun',
  validFrom: '2026-07-01',
  ...rest,
});
/**
 * A and E carry no state, so their text must come from the status. F is a parameter that was not
 * found.
 */
const REFS = [
  ref('A', {}),
  ref('B', { state: 'duzenlenmis' }),
  ref('C', { state: 'paket', packageVersion: '2027.1' }),
  ref('D', { state: 'yerlesik', packageVersion: 'yerlesik-2026.12' }),
  ref('E', { status: 'DOGRULANMALI' }),
  paramRef(null, 'F'),
];

test('each reference has its short text', () => {
  expect(REFS.map(parameterRefStateText)).toEqual([
    'onaylı · yürürlük 01.07.2026',
    'kullanıcı düzenlemesi · yürürlük 01.07.2026',
    'paket 2027.1 · yürürlük 01.07.2026',
    'yerleşik · yürürlük 01.07.2026',
    'doğrulanmalı · 01.07.2026',
    'yok',
  ]);
});

// E is passed twice but must be counted once. F leaves no trace in the line, and alone it counts
// as no parameter used.
test('a result’s line names what is unverified first', () => {
  expect(describeParameterUse([...REFS, ref('E', { status: 'DOGRULANMALI' })])).toBe(
    'Doğrulanmalı (1 parametre: E) · Yerleşik 2026.12 · Paket 2027.1 · Kullanıcı düzenlemesi: B, 01.07.2026 · Onaylı parametrelerle',
  );
  expect(describeParameterUse([paramRef(null, 'F')])).toBe('Parametre kullanılmadı');
});
