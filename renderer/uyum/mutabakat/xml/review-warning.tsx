/*
 * Warns that a company has XML invoices awaiting verification and names the first few with their
 * first finding. It renders nothing while the query has no data or when the list is empty, so a
 * page can include it unconditionally.
 */
import { Notice } from '#kit/fields/notice.tsx';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { findingText } from './texts.ts';

/**
 * Limits the named invoices only; the headline counts the whole returned list, so seven invoices
 * give a headline of 7 and three entries.
 */
const NAMED_INVOICES = 3;

export function XmlDogrulamaUyarisi({ companyId }: { companyId: string }) {
  // Archived invoices are excluded, so they neither raise the count nor keep the warning alive.
  const { data } = useApiQuery('efaturaXml.liste', {
    companyId,
    sadeceDogrulanmali: true,
    includeArchived: false,
  });
  // Covers loading, a failed first load and an empty list alike; no error is shown here.
  if (!data?.faturalar.length) return null;
  const headline = `${formatInteger(data.faturalar.length)} XML faturası doğrulanmalı: belge toplamı satırlarla tutmuyor ya da bilgi eksik.`;
  return (
    <Notice tone="warning" collapsible summary={<strong className="font-medium">{headline}</strong>}>
      <ul className="list-disc pl-4">
        {data.faturalar
          .slice(0, NAMED_INVOICES)
          .map(({ id, faturaNo, tarih, paraBirimi, bulgular: [first] }) => (
            <li key={id}>
              {faturaNo} ({formatDate(tarih)}): {first ? findingText(first, paraBirimi) : 'doğrulanmalı.'}
            </li>
          ))}
      </ul>
      <p className="mt-1 text-xs">
        {
          'Yer: aşağıdaki "XML faturaları" bölümü, "Doğrulanmalı" etiketli satırlar; satıra tıklayınca satırlar ve bulgular açılır. Bu faturalar eşleştirmeye girer ancak tutarları doğrulanana kadar kesin sayılmamalıdır.'
        }
      </p>
    </Notice>
  );
}
