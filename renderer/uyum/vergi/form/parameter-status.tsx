/*
 * Asks the API which legal values a tool would find on a date and lists them in a table, one row
 * per parameter code. The tool and the date both go into the query, so changing either asks for
 * another list.
 */
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { usedParameterText } from '#shared/parametre/used-parameter.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import type { VergiAraci } from '#shared/vergi/tools.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';

/**
 * Keyed by the `durum` that comes with each row, so a new state there needs its label here too.
 */
const STATES = {
  onayli: 'Onaylı',
  dogrulanmali: 'Doğrulanmalı',
  baslangic: 'Başlangıç değeri',
  yok: 'Defterde yok',
};

/** Before there is a result: the legal values that the tool has at hand on a day. */
export function ParameterStatus({ arac, tarih }: { arac: VergiAraci; tarih: string }) {
  // While there is no data, the empty default gives the table no rows to map instead of failing.
  const { data = [], error, refetch } = useApiQuery('vergiHesap.parametreDurumu', { arac, tarih });
  const caption = `${formatDateTR(tarih)} tarihindeki yasal değerler`;
  return (
    <Ayrinti baslik={caption}>
      <QueryErrorNotice error={error} what="Yasal değerler" onRetry={refetch} />
      <PlainTable caption={caption} headers={['Parametre', 'Değer', 'Durum']}>
        {data.map(({ code, name, value, durum }) => (
          <tr key={code}>
            <th scope="row">{name ?? code}</th>
            <td className="wrap-anywhere tabular-nums">
              {value ? usedParameterText({ code, value }) : EMPTY_VALUE}
            </td>
            <td className="whitespace-nowrap">{STATES[durum]}</td>
          </tr>
        ))}
      </PlainTable>
    </Ayrinti>
  );
}
