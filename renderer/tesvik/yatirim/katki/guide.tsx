/*
 * Prepares a guide for filling in the tax return for one certificate. Guide picks the certificate
 * from the URL, OfPool collects the period and amounts, and Answer queries and shows the result.
 * What is typed and what was asked are kept apart: typing changes the former, and the button
 * copies it to the latter once every amount can be read. The answer on screen therefore belongs to
 * the last accepted press, and a warning appears as soon as the entries differ from it.
 */
import { useState } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { convertField, type FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { MoneyField } from '#kit/fields/typed-fields.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { isChanged, useKeptEntries } from '#kit/form/kept-entries.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import { NoteList } from '#kit/form/note-list.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { CONTRIBUTION_SOURCE_LABELS } from '#shared/tesvik/yatirim/records.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { moneyTextToMinor } from '#shared/text/money-input.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { useUrlFilters } from '../../../app/context/url-filters.ts';
import type { Pool } from './forms.tsx';
import { usePeriodOptions } from './periods.ts';

/**
 * The operation's own input type, shared by the entries, the stored question and the query, so a
 * new input has to be filled in below before this compiles.
 */
type Asked = OperationInput<'tesvik.guide'>;

export function Guide({ pools }: { pools: readonly Pool[] }) {
  const [filters, setFilters] = useUrlFilters();
  // An id in the URL that matches no pool, or none at all, falls back to the first pool. The
  // result is undefined only for an empty list, which the next check handles.
  const pool = pools.find(({ certificateId }) => certificateId === filters.belge) ?? pools[0];
  if (!pool)
    return (
      <EmptyState
        title="Katkı doğuran belge yok"
        description="Önce Teşvik Belgeleri ve DİİB ekranından belgenizi girin."
      />
    );
  // Choosing a certificate writes it to the URL next to the other filters, which the spread
  // preserves. OfPool is keyed by the certificate, so its errors and its last question are dropped
  // on a switch; otherwise the former certificate's answer would stand under the new one.
  return (
    <div className="grid grid-cols-1 gap-4">
      <SelectField
        className="w-80"
        label="Teşvik belgesi"
        value={pool.certificateId}
        onChange={(belge) => setFilters({ ...filters, belge })}
        options={pools.map(({ certificateId, certificateNo, companyName }) => ({
          value: certificateId,
          label: `${certificateNo} · ${companyName}`,
        }))}
      />
      <OfPool key={pool.certificateId} pool={pool} />
    </div>
  );
}

function OfPool({ pool: { companyId, certificateId } }: { pool: Pool }) {
  // Each storage key carries the certificate id, so figures typed for one certificate do not turn
  // up under another. The amounts are kept as typed text and converted on render.
  const [period, setPeriod] = useKeptEntries(`tesvik.rehber-donemi.${certificateId}`, '');
  const [base, setBase] = useKeptEntries(`tesvik.rehber-matrahi.${certificateId}`, '');
  const [production, setProduction] = useKeptEntries(`tesvik.rehber-uretim.${certificateId}`, '');
  const [exported, setExported] = useKeptEntries(`tesvik.rehber-ihracat.${certificateId}`, '');
  // Stands behind the source select: false is 'yatirim' and true is 'diger'. The query has no
  // source input, so this flag is how the choice reaches it.
  const [investmentPeriod, setInvestmentPeriod] = useKeptEntries(
    `tesvik.rehber-diger.${certificateId}`,
    false,
  );
  // Holds the errors of the last press, so that messages do not come and go with each keystroke.
  const [errors, setErrors] = useState<FieldErrorMap>({});
  // Null until the first accepted press, and as long as it is null no query runs.
  const [asked, setAsked] = useState<Asked | null>(null);
  // Made afresh on each render and filled by the convertField calls while typed is built. Anything
  // that reads it must come after that object.
  const found: FieldErrorMap = {};
  // An empty select becomes null, since the period may be left open. An amount that cannot be read
  // also becomes null and leaves its key in found, so typed must not be sent without checking
  // readable.
  const typed: Asked = {
    companyId,
    certificateId,
    period: period || null,
    taxableBaseMinor: convertField(found, 'base', () => moneyTextToMinor(base), null),
    productionBaseMinor: convertField(found, 'production', () => moneyTextToMinor(production), null),
    exportBaseMinor: convertField(found, 'exported', () => moneyTextToMinor(exported), null),
    investmentPeriod,
  };
  const readable = !Object.keys(found).length;
  // Errors are set on each press, which also clears old ones once all is readable. With an
  // unreadable amount the question stays as it was, so the earlier answer remains visible.
  const prepare = () => {
    setErrors(found);
    if (readable) setAsked(typed);
  };
  // The warning also covers unreadable entries, because they turn into null and might otherwise
  // equal the question. For example, after preparing with a base of 900, changing it to 950 brings
  // the warning while the answer still rests on 900; typing 900 again removes it.
  return (
    <>
      <Card
        title="Beyan edilecek dönem"
        description="Matrahı boş bırakırsanız tutarlar defterdeki kayıtlardan alınır."
      >
        <div className="flex flex-wrap items-end gap-4">
          <SelectField
            className="w-64"
            label="Dönem"
            value={period}
            onChange={setPeriod}
            emptyLabel="Seçilmedi"
            options={usePeriodOptions()}
          />
          <SelectField
            className="w-64"
            label="Kazancın kaynağı"
            value={investmentPeriod ? 'diger' : 'yatirim'}
            onChange={(source) => setInvestmentPeriod(source === 'diger')}
            options={labelOptions(CONTRIBUTION_SOURCE_LABELS)}
          />
          <MoneyField
            className="w-52"
            label="Kümülatif matrah"
            value={base}
            onChange={setBase}
            error={errors.base}
          />
          <MoneyField
            className="w-52"
            label="İçindeki üretim kazancı"
            value={production}
            onChange={setProduction}
            error={errors.production}
          />
          <MoneyField
            className="w-52"
            label="İçindeki ihracat kazancı"
            value={exported}
            onChange={setExported}
            error={errors.exported}
          />
          <Button onClick={prepare}>Rehberi hazırla</Button>
        </div>
      </Card>
      {asked && (!readable || isChanged(typed, asked)) && (
        <Notice tone="warning">
          Girdiler değişti; aşağıdaki rehber önceki girdilere aittir. Yeniden hazırlayın.
        </Notice>
      )}
      {asked && <Answer asked={asked} />}
    </>
  );
}

function Answer({ asked }: { asked: Asked }) {
  // The whole question is the query's input, so a press with changed entries asks for a new guide.
  const query = useApiQuery('tesvik.guide', asked);
  const guide = query.data;
  // Covers every state without data, a failed query included, and the lines below can then rely on
  // guide being present.
  if (!guide) return <QueryErrorNotice error={query.error} what="Beyan rehberi" onRetry={query.refetch} />;
  const { summary } = guide;
  // The three totals appear only for a computed guide. Otherwise the notes turn into warnings,
  // while the table is still shown with a placeholder for rows that have neither figure nor text.
  return (
    <>
      <NoteList notes={guide.warnings} tone={guide.computed ? 'info' : 'warning'} />
      {guide.computed && (
        <KpiGrid className="grid-cols-3 gap-3">
          <KpiCard title="Dönem başında kalan katkı" value={summary.remainingAtStart} />
          <KpiCard title="Bu dönemde yararlanılan" value={summary.currentUse} />
          <KpiCard title="Sonraki döneme devreden" value={summary.carryForward} />
        </KpiGrid>
      )}
      <Card title={guide.tableName}>
        <PlainTable caption={guide.tableName} headers={['Beyanname alanı', 'Değer', 'Açıklama']}>
          {guide.rows.map(({ field, text, figure, explanation }) => (
            <tr key={field}>
              <th scope="row">{field}</th>
              <td>{figure ? <Figure value={figure} align="left" /> : (text ?? EMPTY_VALUE)}</td>
              <td className="text-muted">{explanation}</td>
            </tr>
          ))}
        </PlainTable>
        {guide.steps.length > 0 && (
          <Ayrinti baslik="Hesap adımları">
            <BulletList items={guide.steps} emptyText="" />
          </Ayrinti>
        )}
      </Card>
      <Disclaimer text={guide.disclaimer} />
    </>
  );
}
