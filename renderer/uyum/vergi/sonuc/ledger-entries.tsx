/*
 * Offers the uses in a reduced corporate tax result that should go into the contribution ledger,
 * each with a button that writes it. `entriesOf` splits each certificate into a row for investment
 * and one for other income and keeps those worth writing; `LedgerEntries` sends one row at a time.
 * What has been written is remembered in component state, because the result was worked out
 * beforehand and its differences stay as they were.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { isQuarter } from '#shared/tesvik/yatirim/katki/periods.ts';
import { CONTRIBUTION_SOURCE_LABELS, type ContributionSource } from '#shared/tesvik/yatirim/records.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { VergiSonucDto } from '#shared/vergi/hesap/transfer.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';

/**
 * The part is absent from results that have none; callers check that before they render this.
 */
type Ek = NonNullable<VergiSonucDto['indirimliKv']>;

interface Entry {
  certificateId: string;
  certificateNo: string;
  source: ContributionSource;
  /** From the start of the year to the end of the period. */
  baseMinor: number;
  /**
   * This and the export base are sent along with the entry but not shown in the table.
   */
  productionBaseMinor: number;
  exportBaseMinor: number;
  /**
   * Helps to decide whether a year is offered; it is neither shown nor sent.
   */
  usedMinor: number;
  /**
   * What the ledger still lacks of the use. With 500.000 used and a difference of 0, a quarter is
   * left out and a year is kept; a negative difference leaves out both.
   */
  differenceMinor: number;
}

/**
 * What the period used and the contribution ledger doesn't hold yet. A year is also written where its quarters have used
 * all of it: they alone don't stand for it.
 */
const entriesOf = ({ belgeler, donem }: Ek): Entry[] =>
  belgeler
    .flatMap(({ belgeId: certificateId, belgeNo: certificateNo, ...amounts }) => [
      {
        certificateId,
        certificateNo,
        source: 'yatirim' as const,
        baseMinor: amounts.yatirimKumulatifMinor,
        productionBaseMinor: amounts.yatirimUretimMinor,
        exportBaseMinor: amounts.yatirimIhracatMinor,
        usedMinor: amounts.yatirimKullanimMinor,
        differenceMinor: amounts.yatirimDefterFarkiMinor,
      },
      {
        certificateId,
        certificateNo,
        source: 'diger' as const,
        baseMinor: amounts.digerKumulatifMinor,
        productionBaseMinor: amounts.digerUretimMinor,
        exportBaseMinor: amounts.digerIhracatMinor,
        usedMinor: amounts.digerKullanimMinor,
        differenceMinor: amounts.digerDefterFarkiMinor,
      },
    ])
    .filter(
      ({ differenceMinor, usedMinor }) =>
        differenceMinor > 0 || (!isQuarter(donem) && usedMinor > 0 && differenceMinor === 0),
    );

/** Writes the realised uses of the reduced corporate tax into the contribution ledger. */
export function LedgerEntries({
  ek,
  companyId,
  outOfDate,
}: {
  ek: Ek;
  companyId: string;
  outOfDate: string | null;
}) {
  /** Of this result; another one starts anew. */
  const [written, setWritten] = useState<{ ek: Ek; keys: readonly string[] }>({ ek, keys: [] });
  // The comparison is by identity. As soon as another result object arrives, the stored keys stop
  // counting in that same render, even if its figures are equal.
  const keys = written.ek === ek ? written.keys : [];
  const add = useApiMutation('tesvik.useAdd', { onError: notifyError });
  const entries = entriesOf(ek);
  // Figures from a scenario other than `gerceklesen` haven't been realised, so they are not
  // offered for the ledger.
  if (ek.senaryo !== 'gerceklesen' || !entries.length) return null;
  // Sends the base accumulated since the start of the year; the difference is left for the table
  // to show.
  const write = ({ certificateId, source, baseMinor: taxableBaseMinor, ...special }: Entry) =>
    add.mutate(
      {
        companyId,
        certificateId,
        source,
        taxableBaseMinor,
        productionBaseMinor: special.productionBaseMinor,
        exportBaseMinor: special.exportBaseMinor,
        period: ek.donem,
        // The calculation admits other income only while the investment goes on.
        investmentPeriod: source === 'diger',
        periodEarnings: ek.donemKazanci,
        note: 'İndirimli kurumlar vergisi hesabından',
      },
      {
        // Runs only once the write has succeeded, so a failed row keeps its button and can be
        // tried again.
        onSuccess: ({ plan }) => {
          notifySuccess(plan.message);
          // `keys` is the list from the render in which the button was pressed. That is enough
          // because a pending write disables the buttons of all rows, so no second write can add a
          // key in the meantime.
          setWritten({ ek, keys: [...keys, certificateId + source] });
        },
      },
    );
  return (
    <Card
      title="Katkı defterine yazılacak kullanımlar"
      description="Beyan kesinleşince yazın; sonraki dönemler kalan hakkı defterden okur."
    >
      <PlainTable
        caption="Katkı defterine yazılacak kullanımlar"
        headers={['Belge', 'Kaynak', 'Kümülatif matrah', 'Katkı farkı', '']}
      >
        {entries.map((entry) => {
          const { certificateId, certificateNo, source, baseMinor, differenceMinor } = entry;
          // A certificate can stand in two rows, so its id alone isn't enough: writing `yatirim`
          // must leave `diger` of the same certificate open.
          const isWritten = keys.includes(certificateId + source);
          // A written row stays in the table with its button off, and that reason goes before
          // `outOfDate`.
          return (
            <tr key={certificateId + source}>
              <th scope="row">{certificateNo}</th>
              <td>{CONTRIBUTION_SOURCE_LABELS[source]}</td>
              <td className="tabular-nums">{formatMoneyMinor(baseMinor)}</td>
              <td className="tabular-nums">{formatMoneyMinor(differenceMinor)}</td>
              <td className="text-right">
                <ActionButton
                  variant="outline"
                  size="sm"
                  permission="create"
                  module="tesvik"
                  disabledReason={isWritten ? 'Deftere yazıldı.' : outOfDate}
                  disabled={add.isPending}
                  onClick={() => write(entry)}
                >
                  {isWritten ? 'Yazıldı' : 'Deftere yaz'}
                </ActionButton>
              </td>
            </tr>
          );
        })}
      </PlainTable>
    </Card>
  );
}
