/*
 * Shows the ways a report or table leaves the screen: a report button, a journal entry card with
 * an export title, and a window opened for a long table. The journal is built once when the module
 * loads, while the table rows are created only on a click. The report button depends on the
 * company in the app context and is given a reason for being disabled when there is none.
 */
import { Button } from '#kit/primitives/button.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useRaporPenceresi } from '#kit/report/use-rapor-penceresi.tsx';
import { YevmiyeKarti } from '#kit/yevmiye/yevmiye-karti.tsx';
import { FINANCIAL_STATEMENTS_REPORT_CODE } from '#shared/rapor/codes.ts';
import { tutarDeger } from '#shared/vergi/yevmiye/amounts.ts';
import { borcAlacak, buildJournal } from '#shared/vergi/yevmiye/build.ts';
import { chosen } from '#shared/vergi/yevmiye/choices.ts';
import { JOURNAL_BASIS } from '#shared/vergi/yevmiye/texts.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { Demo, demoRows } from '../demo.tsx';

/**
 * The name in choices must be the same 'giderYeri' that lines looks up, because that is how a
 * selection reaches the entry.
 */
const JOURNAL = buildJournal([
  {
    key: 'damga',
    title: 'Damga vergisi tahakkuku',
    description: 'Sözleşmenin damga vergisi gider yazıldı.',
    date: '2026-03-31',
    basis: JOURNAL_BASIS.damga,
    choices: ['giderYeri'],
    // A function rather than a fixed list, so the lines can be worked out again for a different
    // selection: the chosen value takes the first account position, while '360' and the amount
    // stay the same.
    lines: (selections) =>
      borcAlacak(chosen(selections, 'giderYeri'), '360', tutarDeger('9480', 'Damga vergisi')),
  },
]);

export function ReportSamples() {
  // May be empty, so the button below uses company?.id ?? null for its parameter and asks for a
  // company to be selected.
  const { company } = useAppContext();
  // The hook returns a function that opens the window and the element that shows it. Calling ac
  // has a visible result only because pencere is also rendered below.
  const { ac, pencere } = useRaporPenceresi();
  // Rows are generated inside the handler, so rendering the page does not pay for them. Each row
  // is cut down to bank, due and amountMinor, the same keys the columns use; a column whose key is
  // not copied here would have no data.
  const openTable = () =>
    ac({
      baslik: 'Krediler',
      varsayilanBicim: 'xlsx',
      kaynak: {
        tur: 'tablo',
        title: 'Krediler',
        scope: 'Örnek veriler',
        columns: [
          { key: 'bank', label: 'Banka', type: 'metin' },
          { key: 'due', label: 'Vade', type: 'tarih' },
          { key: 'amountMinor', label: 'Tutar', type: 'para' },
        ],
        rows: demoRows(1_000).map(({ bank, due, amountMinor }) => ({ bank, due, amountMinor })),
      },
    });
  return (
    <>
      <Demo title="RaporAlDugmesi">
        <div className="flex gap-2">
          <RaporAlDugmesi
            code={FINANCIAL_STATEMENTS_REPORT_CODE}
            baslik="Mali tablolar raporu"
            params={{ sirket: company?.id ?? null }}
            disabledReason={company ? null : 'Üst çubuktan bir şirket seçin.'}
          />
          <RaporAlDugmesi
            code={FINANCIAL_STATEMENTS_REPORT_CODE}
            etiket="Analizi olmayan dönem"
            params={{}}
            disabledReason="Önce dönemi analiz edin."
          />
        </div>
      </Demo>
      <Demo title="YevmiyeKarti">
        <YevmiyeKarti journal={JOURNAL} exportTitle="Damga vergisi kaydı" />
      </Demo>
      <Demo title="useRaporPenceresi">
        <Button variant="outline" className="justify-self-start" onClick={openTable}>
          Uzun tabloyu aç
        </Button>
        {pencere}
      </Demo>
    </>
  );
}
