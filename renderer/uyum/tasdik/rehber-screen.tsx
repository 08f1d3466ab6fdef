/*
 * Shows the guide to the Tebliğ: threshold versions, scope and deadlines for both taxes, and
 * common questions. The guide comes from one query and is drawn by `Content` once it has arrived,
 * while a second query finds a saved check of the selected company for the report button. The page
 * keeps no state of its own, and its texts come largely from the guide data.
 */
import { Card } from '#kit/fields/card.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { TEBLIG49_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import { Answered } from '../../analiz/frame/answered.tsx';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useBaglam } from '../../app/context/screen-context.ts';
import { SmallList } from '../testler/parts.tsx';
import { Notlar, ParametreDurumRozeti } from './parts.tsx';

type Guide = OperationOutput<'teblig49.rehber'>;

/**
 * A value may hold several parts split by a bar. Repeats are dropped first, then plain decimal
 * numbers are formatted as money and other parts stay as text. So "500|500" gives one amount,
 * "500|2500.50" gives two joined by a dash, and "1,5" is left alone because the pattern accepts
 * only a point. An empty value ends up as "—".
 */
const parametreDegeri = (value: string) =>
  [...new Set(value.split('|'))]
    .map((part) => (/^\d+(\.\d+)?$/.test(part) ? formatTRY(part) : part))
    .join(' – ') || '—';

export function TasdikRehberPage() {
  const { companyId } = useBaglam();
  // Takes the first row, so which check counts as the latest depends on the order in which the
  // list arrives. While the list is loading, failed or empty, `latest` is undefined and the report
  // button is disabled with its reason.
  const [latest] = useApiQuery('teblig49.liste', { companyId }).data ?? [];
  // The guide query is a hook called inside the markup. It has to stay outside any condition and
  // outside the child function of `Answered`.
  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeader
        title="Tasdik Rehberi"
        description="49 No'lu Tebliğ’in kapsamı, eşikleri ve süreleri."
        actions={
          <RaporAlDugmesi
            code={TEBLIG49_REPORT_CODE}
            params={{ kayit: latest?.id ?? '' }}
            baslik="Son tasdik kontrolünün raporu (rehber ekiyle)"
            disabledReason={
              latest
                ? null
                : "Rapor kayıtlı bir tasdik kontrolünden hazırlanır; önce 49 No'lu Tebliğ Kontrolü ekranında değerlendirmeyi kaydedin."
            }
          />
        }
      />
      <Answered query={useApiQuery('teblig49.rehber', {})} what="Tasdik rehberi">
        {(guide) => <Content guide={guide} />}
      </Answered>
    </div>
  );
}

function Content({ guide }: { guide: Guide }) {
  const { yil, kv, gv } = guide.ornekSureler;
  // Pairs title, scope, notes and sample deadlines so that one block of markup draws both taxes.
  // The position in each tuple matters, as the map below unpacks them by order.
  const taxes = [
    ['Kurumlar vergisi', guide.kvKapsam, guide.kvNotlari, kv],
    ['Gelir vergisi', guide.gvKapsam, guide.gvNotlari, gv],
  ] as const;
  // A parameter code can appear in several versions, so the row key joins code, start date, value
  // and status. Questions and answers are renamed to `baslik` and `metin` to reuse `Notlar`, which
  // makes the question text the key there.
  return (
    <>
      <Card title="Eşikler ve ceza" description={guide.guncellemeKurali} className="grid-cols-1">
        <PlainTable caption="Eşikler ve ceza" headers={['Parametre', 'Değer', 'Yürürlük', 'Durum']}>
          {guide.parametreSurumleri.map(({ code, name, value, validFrom, status }) => (
            <tr key={`${code} ${validFrom} ${value} ${status}`}>
              <th scope="row">{name}</th>
              <td className="tabular-nums">{parametreDegeri(value)}</td>
              <td>{formatDate(validFrom)}</td>
              <td>
                <ParametreDurumRozeti status={status} />
              </td>
            </tr>
          ))}
        </PlainTable>
        <SmallList lines={guide.hadler.map(({ konu, deger, dayanak }) => `${konu}: ${deger} (${dayanak})`)} />
      </Card>
      {taxes.map(([title, scope, notes, { beyannameSonGunu, tasdikSonGunu }]) => (
        <Card
          key={title}
          title={title}
          className="grid-cols-1"
          description={`${yil} için beyannamenin son günü ${formatDate(beyannameSonGunu)}, raporun son günü ${formatDate(tasdikSonGunu)}.`}
        >
          <PlainTable
            caption={`${title} kapsamı`}
            headers={['No', 'İstisna / indirim / uygulama', 'Dayanak']}
            className="[&_td]:whitespace-normal"
          >
            {scope.map(({ no, baslik, mevzuat }) => (
              <tr key={no}>
                <th scope="row">{no}</th>
                <td>{baslik}</td>
                <td>{mevzuat}</td>
              </tr>
            ))}
          </PlainTable>
          <Notlar notes={notes} />
        </Card>
      ))}
      <Card title="Sık sorulanlar">
        <Notlar notes={guide.sss.map(({ soru, cevap }) => ({ baslik: soru, metin: cevap }))} />
        <SmallList lines={guide.kaynaklar} />
      </Card>
      <Disclaimer text={guide.sorumlulukNotu} />
    </>
  );
}
