/*
 * Renders the maturity buckets of one note direction as a small table with a count and totals per
 * bucket. A separate closing row shows the protested notes, which arrive in their own fields and
 * not as a bucket. Both kinds of row go through the same row component.
 */
import { Figure } from '#kit/figures/figure.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { NoteMaturities } from '#shared/contracts/musteri/senet.ts';
import { SENET_YON_ADLARI } from '#shared/musteri/senet/notes.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';

function MaturityRow({
  label,
  adet,
  toplamlar,
  alarming,
}: {
  label: string;
  adet: number;
  /**
   * One total per currency, because amounts in different currencies are not added together. The
   * currency is the key of each line, so it must not repeat within a row.
   */
  toplamlar: NoteMaturities['acikToplamlar'];
  alarming: boolean;
}) {
  // A row is tinted only if it is alarming and its count is not zero. An overdue bucket with 0
  // notes stays plain and shows the empty value in place of its totals.
  return (
    <tr className={alarming && adet ? 'bg-danger-soft' : undefined}>
      <th scope="row">{label}</th>
      <td className="tabular-nums">{adet}</td>
      <td className="text-right">
        {adet
          ? toplamlar.map(({ currency, figure: total }) => (
              <div key={currency}>
                <Figure value={total} currency={currency} />
              </div>
            ))
          : EMPTY_VALUE}
      </td>
    </tr>
  );
}

export function YaslandirmaTablosu({
  summary: { direction, kovalar, izlemeAdet, izlemeToplamlar },
}: {
  summary: NoteMaturities;
}) {
  const label = SENET_YON_ADLARI[direction];
  return (
    <section className="grid min-w-0 content-start gap-2">
      <h2 className="font-semibold">{`${label} · vade yaşlandırması`}</h2>
      <PlainTable
        caption={`${label} vade yaşlandırması`}
        headers={['Vade', 'Adet', 'Tutar']}
        className="[&_thead_th:last-child]:text-right"
      >
        {kovalar.map(({ id, tur, ...bucket }) => (
          <MaturityRow key={id} {...bucket} alarming={tur === 'gecmis'} />
        ))}
        <MaturityRow label="Protestolu (izlenmeli)" adet={izlemeAdet} toplamlar={izlemeToplamlar} alarming />
      </PlainTable>
    </section>
  );
}
