/*
 * Checks how a summary is built and where it appears, first on plain data and then on rendered
 * screens. The data tests pass raw input through `normalizeOzet`, which trims, drops repeats,
 * ranks and caps, and through `ozetleriBirlestir`, which joins an evaluation with what the screen
 * says itself. The rendered tests put a `PageHeader` beside a summary block or inside the two
 * contexts and read the strip back by its test id and data attributes.
 */
import { cleanup, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { PageHeader } from '../page/page-header.tsx';
import { renderInKit } from '../testing/kit-frame.tsx';
import { EskiOzetBloku } from './eski-ozet-bloku.tsx';
import { ozetleriBirlestir } from './ozet-birlestir.ts';
import { type KritikMadde, normalizeOzet, OZET_BOS_METINLER, type OzetOnemi } from './ozet-girdisi.ts';
import { GenelOzetContext, OzetBaglamiContext } from './ozet-tanimi.ts';

const kritik = (baslik: string, neden: string): KritikMadde => ({
  baslik,
  neden,
  fark: null,
  yer: { etiket: 'Bilanço' },
});

test('the most important points stay, the others move to the details', () => {
  // The index serves as the text, so the expected lists below show which position each point came
  // from.
  const dikkat = (['dusuk', 'kritik', 'orta', 'kritik', 'bilgi'] satisfies OzetOnemi[]).map(
    (onem, index) => ({
      metin: `${index}`,
      onem,
    }),
  );
  const ozet = normalizeOzet({
    neOluyor: ['a', ' ', 'b', 'a', 'c', 'd'],
    dikkat,
    ayrinti: ['x'],
    bilgi: ['i ', 'i', ''],
  });
  // Both critical points come first in the order they were given, then the medium one; the cap of
  // three leaves out "0" and "4".
  expect(ozet.dikkat.map(({ metin }) => metin)).toEqual(['1', '3', '2']);
  // Order matters here: the caller's own detail "x" leads, then "d", the fourth distinct text of
  // `neOluyor` once the blank and the second "a" are gone, then the points cut from `dikkat`.
  expect(ozet.tasan).toEqual(['x', 'd', '0', '4']);
  expect(ozet.bilgi).toEqual(['i']);
  expect(ozet.bosBasliklar).toEqual(['bekliyor']);
});

// A critical item with a blank title still counts when it has a reason, so the second row gets the
// text for existing critical items. In the third row title and reason are both blank, the item
// doesn't count, and the warning about the check decides the text.
test.each([
  ['nothing', {}, 'dikkat'],
  ['a contradiction', { kritik: [kritik('', 'Neden')], kritikUyari: 'Okunamadı' }, 'dikkatKritikVar'],
  ['an unreadable check', { kritik: [kritik(' ', '')], kritikUyari: 'Okunamadı' }, 'dikkatOkunamadi'],
] as const)('an empty section says so beside %s', (_, girdi, metin) => {
  expect(normalizeOzet({ neOluyor: [], ...girdi }).dikkat).toEqual([
    { metin: OZET_BOS_METINLER[metin], onem: 'bilgi' },
  ]);
});

test('a screen adds to its evaluation only what that has not said', () => {
  const evaluation = {
    neOluyor: ['2 dosya'],
    bekliyor: [{ metin: 'Raporu hazırlayıp gönderin.' }],
    ayrintiBekliyor: [{ metin: 'TBK-2: Talebi gönderin.' }],
  };
  const own = {
    neOluyor: ['2 dosya'],
    bekliyor: ['TBK-1: Raporu hazırlayıp gönderin.', 'TBK-2: Talebi gönderin.', 'TBK-3: Talebi gönderin.'],
  };
  // "TBK-1" is dropped because the evaluation has the same sentence without a code, and "TBK-2"
  // because it already stands in the evaluation's details. "TBK-3" stays: its sentence matches
  // that of "TBK-2", but the codes differ.
  expect(ozetleriBirlestir(evaluation, own)).toMatchObject({
    neOluyor: ['2 dosya'],
    bekliyor: [{ metin: 'Raporu hazırlayıp gönderin.' }, 'TBK-3: Talebi gönderin.'],
  });
});

// The screen's own input is marked `tam` and names only the first finding. With one finding both
// sides agree and the evaluation's sentence moves to the details; with two, the sentence that
// counts them appears nowhere in the details.
test.each([
  [['Süre doluyor.'], ['1 dikkat maddesi var.']],
  [['Süre doluyor.', '2 değer için bilgi bekleniyor.'], []],
])('beside a screen that speaks for itself, an evaluation of %j says %j', (findings, ayrinti) => {
  const dikkat = findings.map((metin) => ({ metin, onem: 'orta' as const }));
  const evaluation = { neOluyor: [`${findings.length} dikkat maddesi var.`], dikkat };
  const own = { neOluyor: ['1 noktaya dikkat edilmesi gerekiyor.'], dikkat: dikkat.slice(0, 1), tam: true };
  expect(ozetleriBirlestir(evaluation, own)).toMatchObject({ neOluyor: own.neOluyor, ayrinti });
});

const block = (headline?: string) => (
  <EskiOzetBloku eski={{ headline, attention: ['Vade yaklaşıyor'], next: [] }} onek="ofis" kimlik="is" />
);
/**
 * Reads `data-ozet-durum` and `data-ofis-ozet` of each strip; the second name is built from `onek`
 * and its value is `kimlik`. Listing all strips lets a test catch a summary that is drawn twice.
 */
const strips = () =>
  screen.getAllByTestId('ozet-seridi').map(({ dataset }) => [dataset.ozetDurum, dataset.ofisOzet]);

test('a summary stands once: in the strip of the header, or where there is none in its place', () => {
  const { rerender } = renderInKit([<PageHeader key="h" title="İşler" />, <main key="m">{block()}</main>]);
  // Without a headline the block is still loading: a strip is there, but it doesn't carry the
  // block's mark yet.
  expect(strips()).toEqual([['yukleniyor', undefined]]);
  rerender([<PageHeader key="h" title="İşler" />, <main key="m">{block('3 iş açık')}</main>]);
  expect(strips()).toEqual([['hazir', 'is']]);
  // The block is rendered inside `main`, so text found outside it must have been handed to the
  // header.
  expect(screen.getByText('3 iş açık').closest('main')).toBeNull();
  rerender(<PageHeader key="h" title="İşler" />);
  expect(screen.queryByTestId('ozet-seridi')).toBeNull();
  // Removes the first tree, whose header would otherwise stay in the document that `screen`
  // searches.
  cleanup();

  renderInKit([<PageHeader key="h" title="İşler" ozet={false} />, <main key="m">{block('3 iş açık')}</main>]);
  expect(strips()).toEqual([['hazir', 'is']]);
  expect(screen.getByText('3 iş açık').closest('main')).not.toBeNull();
});

test('what a route always says is a quiet line until findings join it', () => {
  const route = { neOluyor: ['Çekler listelenir.'], bekliyor: ['Durumunu işleyin.'] };
  // Each call builds a new context value, so a rerender reaches the header with the new findings.
  // `zenginlestir` keeps what the route says and sets only `dikkat`.
  const screenWith = (dikkat: readonly string[]) => (
    <GenelOzetContext value={route}>
      <OzetBaglamiContext
        value={{
          kritik: {},
          zenginlestir: (girdi) => ({
            ...girdi,
            dikkat: dikkat.map((metin) => ({ metin, onem: 'yuksek' as const })),
          }),
        }}
      >
        <PageHeader title="Çekler" />
      </OzetBaglamiContext>
    </GenelOzetContext>
  );
  const { rerender } = renderInKit(screenWith([]));
  // All three headings are present even with no findings; only the button for the details is
  // missing.
  expect(screen.getAllByTestId('ozet-baslik')).toHaveLength(3);
  expect(screen.queryByRole('button', { name: /Ayrıntı/ })).toBeNull();
  rerender(screenWith(['Analiz yapılmadı.']));
  expect(screen.getByRole('button', { name: /Ayrıntı/ })).toBeTruthy();
});
