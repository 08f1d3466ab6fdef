/*
 * Draws two cards for the compliance tests: the capital position with its suggested increases, and
 * the balance sheet after reclassification. Both take finished figures as props and neither
 * fetches nor stores anything. Lists that differ in shape are first brought to a common form so
 * that one table or fact list can show them together.
 */
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { AdjustedBalanceView, CapitalBlock } from '#shared/contracts/uyum/tests.ts';
import { BILGI_BEKLENIYOR, formatTRY } from '#shared/text/display.ts';
import { FigureCell, FigureTable } from '../../analiz/frame/figure-table.tsx';
import { ComplianceBadge, SmallList } from './parts.tsx';

export function CapitalPanel({ capital }: { capital: CapitalBlock }) {
  const { vergiAvantaji } = capital;
  // The tax advantage, when there is one, becomes a last row beside the scenarios. Titles serve as
  // row keys below, so a scenario must not carry the same title as this row.
  const amounts = [
    ...capital.senaryolar,
    ...(vergiAvantaji ? [{ baslik: 'Nakit artırımın vergi avantajı', ...vergiAvantaji }] : []),
  ];
  // Amounts are formatted here, while indicators already come as text. The pairs are turned into
  // an object below, so labels must differ: if an item and an indicator shared one, a single line
  // would remain, with the indicator's value.
  const facts = [
    ...capital.kalemler.map(({ etiket, tutar }) => [etiket, formatTRY(tutar)]),
    ...capital.gostergeler.map(({ etiket, deger }) => [etiket, deger]),
  ];
  // A null amount prints the waiting text, whereas zero is a real figure and is formatted as
  // money. With no rows at all the table is dropped, heading included.
  return (
    <Card
      title={capital.ozetBaslik}
      description={capital.ozetMetin}
      actions={<ComplianceBadge status={capital.durum} />}
    >
      <FactList items={Object.fromEntries(facts)} />
      {amounts.length > 0 && (
        <FigureTable caption="Artırım tutarları" headers={['Amaç', 'Tutar']}>
          {amounts.map(({ baslik, tutar, aciklama }) => (
            <tr key={baslik}>
              <th scope="row">
                {baslik}
                <div className="font-normal text-muted text-xs">{aciklama}</div>
              </th>
              <td className="whitespace-nowrap tabular-nums">
                {tutar === null ? BILGI_BEKLENIYOR : formatTRY(tutar)}
              </td>
            </tr>
          ))}
        </FigureTable>
      )}
      <SmallList
        lines={[
          ...capital.gerekceler,
          ...capital.oneriler,
          ...capital.uyarilar,
          `Dayanak: ${capital.kaynakca.join('; ')}`,
        ]}
      />
    </Card>
  );
}

const { text, figure } = columnsOf<AdjustedBalanceView['reclassifications'][number]>();
/**
 * Defined outside the component so that the column array stays the same between renders.
 */
const MOVES = [
  text('Hesap', ({ sourceCode, sourceName }) => `${sourceCode} ${sourceName}`),
  text('Alındığı hesap', ({ targetAccount }) => targetAccount),
  text('Neden', ({ description }) => description),
  figure('Tutar', ({ amount }) => amount),
];

export function AdjustedBalanceCard({
  section: { reason, note, changed, metrics, reclassifications },
}: {
  section: AdjustedBalanceView;
}) {
  // `reason` takes precedence over `note` as the description. When nothing was changed, that text
  // is the whole card: neither the comparison nor the account list is drawn. Row ids in the
  // account list come from source code and name, so an account needs a single entry for its id to
  // be unique.
  return (
    <Card title="Düzeltilmiş bilanço" description={reason ?? note} className="grid-cols-1">
      {changed && (
        <>
          <FigureTable caption="Düzeltmenin etkisi" headers={['Gösterge', 'Raporlanan', 'Düzeltilmiş']}>
            {metrics.map(({ code, label, reported, adjusted }) => (
              <tr key={code}>
                <th scope="row">{label}</th>
                <FigureCell value={reported} />
                <FigureCell value={adjusted} />
              </tr>
            ))}
          </FigureTable>
          <Ayrinti baslik={`Yeniden sınıflandırılan hesaplar (${reclassifications.length})`}>
            <DataTable
              caption="Yeniden sınıflandırılan hesaplar"
              storageKey="uyum.duzeltilmis-bilanco"
              data={reclassifications}
              columns={MOVES}
              getRowId={({ sourceCode, sourceName }) => `${sourceCode} ${sourceName}`}
            />
          </Ayrinti>
        </>
      )}
    </Card>
  );
}
