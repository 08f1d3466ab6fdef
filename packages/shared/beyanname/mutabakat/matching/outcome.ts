/*
 * Condenses the rows of a finished matching into the result that is stored: totals, counts by
 * status, and capped lists of rows and counterparties. outcomeOf groups the rows by counterparty,
 * then counts them by status while it collects those to list; the caps cut only the lists, never
 * the sums. countsOf and summaryOf work from the finished figures alone, so they need no rows.
 */
import type { MutabakatSatiri, MutabakatSonucu } from '../../../contracts/beyanname/mutabakat-sonucu.ts';
import { forEachInSteps, type Steps } from '../../../data/steps.ts';
import { figure, missing } from '../../../money/figure.ts';
import { minorToDecimal } from '../../../money/minor.ts';
import type { SourceRef } from '../../../money/source-ref.ts';
import { formatInteger, formatMoney } from '../../../text/display.ts';
import { toFigureDto } from '../../../wire/figure-dto.ts';
import { bookedOf, type FaturaSatiri } from '../invoice-list.ts';
import { type EslesmeDurumu, MUTABAKAT_ESLESME_DURUMLARI } from './statuses.ts';

/** A result is stored as one record; the figures cover all rows, however many are listed. */
const LISTED_ROWS = 5000;
const LISTED_COUNTERPARTIES = 1000;

type Counterparty = MutabakatSonucu['karsiTaraflar'][number];

function* counterpartiesOf(rows: readonly MutabakatSatiri[]): Steps<Counterparty[]> {
  const parties = new Map<string, Counterparty>();
  yield* forEachInSteps(rows, ({ karsiKey, karsiTaraf, durum, faturaMinor, muavinMinor }) => {
    // The first row of a key gives the party its displayed name; later rows only add to the sums.
    const party = parties.get(karsiKey) ?? {
      karsiKey,
      karsiTaraf,
      faturaMinor: 0,
      muavinMinor: 0,
      farkMinor: 0,
      belgeSayisi: 0,
      farkliSayisi: 0,
    };
    party.faturaMinor += faturaMinor ?? 0;
    party.muavinMinor += muavinMinor ?? 0;
    // One-sided rows count in full, so an unmatched invoice of 100 and an unmatched booking of 100
    // leave a difference of 0 but two differing rows.
    party.farkMinor = party.faturaMinor - party.muavinMinor;
    party.belgeSayisi++;
    if (durum !== 'tam') party.farkliSayisi++;
    parties.set(karsiKey, party);
  });
  // The order decides who survives the cap on counterparties: the largest differences in either
  // direction, then the most differing rows.
  return [...parties.values()].sort(
    (a, b) => Math.abs(b.farkMinor) - Math.abs(a.farkMinor) || b.farkliSayisi - a.farkliSayisi,
  );
}

/** The figures of the matched rows, and those of them that are listed. */
export function* outcomeOf(
  listRows: readonly FaturaSatiri[],
  rows: readonly MutabakatSatiri[],
  sources: { list: SourceRef; ledger: SourceRef },
  isSales: boolean,
): Steps<Pick<MutabakatSonucu, 'ozet' | 'satirlar' | 'gizlenenSatir' | 'karsiTaraflar'>> {
  const parties = yield* counterpartiesOf(rows);
  const counts = new Map<EslesmeDurumu, number>();
  // The map keeps the order of the statuses, which becomes the order of the listed rows.
  const listed = new Map(MUTABAKAT_ESLESME_DURUMLARI.map((durum) => [durum, [] as MutabakatSatiri[]]));
  yield* forEachInSteps(rows, (row) => {
    const count = counts.get(row.durum) ?? 0;
    counts.set(row.durum, count + 1);
    // Any one status might fill the whole list, so each may hold up to the full cap until the
    // final cut.
    if (count < LISTED_ROWS) listed.get(row.durum)?.push(row);
  });
  const both = [sources.list, sources.ledger];
  const count = (durum: EslesmeDurumu) => toFigureDto(figure(counts.get(durum) ?? 0, both, { unit: 'adet' }));
  const money = (minor: number | null, from: SourceRef[]) =>
    toFigureDto(
      minor === null
        ? missing('Listenin bazı satırlarında bu tutar yok.', from, [], 'para')
        : figure(minorToDecimal(minor), from, { unit: 'para' }),
    );
  // Summed over all parties, before their list is cut.
  const totalMinor = parties.reduce((sum, { faturaMinor }) => sum + faturaMinor, 0);
  const { baseMinor, vatMinor } = bookedOf(listRows, isSales);
  const ledgerMinor = parties.reduce((sum, { muavinMinor }) => sum + muavinMinor, 0);
  // With 3000 rows of the first status and 4000 of the second, all 3000 and then 2000 are listed,
  // and 2000 are reported as hidden.
  const satirlar = [...listed.values()].flat().slice(0, LISTED_ROWS);
  return {
    ozet: {
      tamSayisi: count('tam'),
      kismiSayisi: count('kismi'),
      yalnizFaturaSayisi: count('yalniz_fatura'),
      yalnizMuavinSayisi: count('yalniz_muavin'),
      faturaToplam: money(totalMinor, [sources.list]),
      muavinToplam: money(ledgerMinor, [sources.ledger]),
      toplamFark: money(totalMinor - ledgerMinor, both),
      faturaMatrah: money(baseMinor, [sources.list]),
      faturaKdv: money(vatMinor, [sources.list]),
    },
    satirlar,
    gizlenenSatir: rows.length - satirlar.length,
    karsiTaraflar: parties.slice(0, LISTED_COUNTERPARTIES),
  };
}

/**
 * An invoice and a booking that found no partner count as two unmatched.
 */
export const countsOf = ({ ozet }: Pick<MutabakatSonucu, 'ozet'>) => ({
  matchedCount: Number(ozet.tamSayisi.value),
  partialCount: Number(ozet.kismiSayisi.value),
  unmatchedCount: Number(ozet.yalnizFaturaSayisi.value) + Number(ozet.yalnizMuavinSayisi.value),
});

export function summaryOf(result: Pick<MutabakatSonucu, 'ozet'>): string {
  const { matchedCount, partialCount, unmatchedCount } = countsOf(result);
  return `${formatInteger(matchedCount)} belge eşleşti, ${formatInteger(partialCount)} belgenin tutarı farklı, ${formatInteger(unmatchedCount)} belge tek tarafta; toplam fark ${formatMoney(result.ozet.toplamFark.value)}.`;
}
