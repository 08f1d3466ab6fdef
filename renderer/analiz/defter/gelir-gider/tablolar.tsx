/*
 * Renders the two tables of the summary: the months with the yearly total, and the split by VAT
 * rate. Both take the figures as they come and add nothing up; only the labels, the order and the
 * wording of a rate are settled here.
 */
import { Figure } from '#kit/figures/figure.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { GelirGiderOzetiDto } from '#shared/kaynak/gelir-gider/schema.ts';
import { SIDE_NAMES } from '#shared/kaynak/gelir-gider/tables.ts';

/**
 * One list drives the headings and the cells, so the two can't fall out of step, and its order is
 * the order on screen. The literal types let row[field] be checked against the summary.
 */
const MONTHLY_COLUMNS = [
  ['gelirNet', 'Gelir (KDV hariç)'],
  ['giderNet', 'Gider (KDV hariç)'],
  ['netSonuc', 'Net sonuç'],
  ['gelirKdv', 'Hesaplanan KDV'],
  ['giderKdv', 'İndirilecek KDV'],
  ['kdvFarki', 'KDV farkı'],
] as const;

/**
 * The yearly total joins the months as the last row and is recognised by being the same object,
 * not by its label. Labels serve as keys and so must differ between rows.
 */
export const AylikTablo = ({ ozet: { aylar, yillik } }: { ozet: GelirGiderOzetiDto }) => (
  <PlainTable
    caption="Aylık gelir ve gider toplamları"
    headers={['Ay', ...MONTHLY_COLUMNS.map(([, header]) => header)]}
    className="[&_:is(td,th)]:py-1! [&_thead_th+th]:text-right [&_tr>*+*]:pl-0!"
  >
    {[...aylar, yillik].map((row) => (
      <tr key={row.etiket} className={row === yillik ? 'bg-sunken font-semibold' : undefined}>
        <th scope="row">
          {row === yillik ? <strong className="font-semibold">{row.etiket}</strong> : row.etiket}
        </th>
        {MONTHLY_COLUMNS.map(([field]) => (
          <td key={field}>
            <Figure value={row[field]} />
          </td>
        ))}
      </tr>
    ))}
  </PlainTable>
);

/**
 * A side and a rate together identify a row. The rate is text with a decimal point: "7.5" is shown
 * as "%7,5", and null as "Belirtilmemiş".
 */
export const OranTablosu = ({ oranlar }: Pick<GelirGiderOzetiDto, 'oranlar'>) => (
  <Ayrinti baslik="KDV oranına göre dağılım">
    <PlainTable
      caption="KDV oranına göre gelir ve gider dağılımı"
      headers={['Tür', 'KDV oranı', 'Kayıt', 'KDV hariç tutar', 'KDV']}
      className="max-w-3xl [&_thead_th:nth-child(n+3)]:text-right"
    >
      {oranlar.map(({ tur, oran, adet, net, kdv }) => (
        <tr key={`${tur}:${oran}`}>
          <th scope="row">{SIDE_NAMES[tur]}</th>
          <td>{oran === null ? 'Belirtilmemiş' : `%${oran.replace('.', ',')}`}</td>
          <td>
            <Figure value={adet} />
          </td>
          <td>
            <Figure value={net} />
          </td>
          <td>
            <Figure value={kdv} />
          </td>
        </tr>
      ))}
    </PlainTable>
    <p className="mt-2 text-muted text-xs">
      Oranlar defterde yazılı olduğu gibi gösterilir; hangi oranın hangi mal ya da hizmete uygulandığı
      doğrulanmalıdır.
    </p>
  </Ayrinti>
);
