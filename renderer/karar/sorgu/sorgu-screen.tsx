import { SearchIcon, SearchXIcon } from 'lucide-react';
import { useState } from 'react';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { useGoTo } from '#renderer/app/links/use-links.ts';
import type { QueryAnswer } from '#shared/contracts/karar/query.ts';
import { FINANCE_QUERY_MAX_LENGTH, QUERY_KIND_LABELS } from '#shared/karar/sorgu/vocabulary.ts';
import { formatInteger } from '#shared/text/display.ts';
import { CardSection, NoteList, TextField } from '../form/fields.tsx';
import { useKararScope } from '../form/scope.ts';

const STATUS_BADGES = {
  tam: { label: 'Sorgu tamamen anlaşıldı', tone: 'success' },
  kismi: { label: 'Sorgu kısmen anlaşıldı', tone: 'warning' },
  desteklenmiyor: { label: 'Sorgu desteklenmiyor', tone: 'danger' },
} as const;

const RECOGNIZED_LABELS = {
  sirket: 'Şirket',
  banka: 'Banka',
  para_birimi: 'Para birimi',
  donem: 'Dönem',
  kayit_turu: 'Kayıt türü',
};
const GROUP_LABELS = {
  odeme: 'Ödeme',
  taksit: 'Taksit',
  teminat: 'Teminat vadesi',
  cek_alinan: 'Alınan çek',
  cek_yazilan: 'Yazılan çek',
};
const GROUP_TOTAL_LABELS = {
  odeme: 'Ödemeler',
  taksit: 'Taksitler',
  teminat: 'Teminatlar',
  cek_alinan: 'Alınan çekler',
  cek_yazilan: 'Yazılan çekler',
};

const SOURCE_ROUTES: Readonly<Partial<Record<string, string>>> = {
  products: '/banka/urun-riskleri',
  installments: '/banka/urun-riskleri',
  collaterals: '/banka/teminatlar',
};

type Row = QueryAnswer['records'][number];
const column = columnsOf<Row>(({ currency }) => currency);

const COLUMNS = [
  column.date('Vade', ({ dueDate }) => dueDate, { late: ({ overdue }) => overdue }),
  column.text('Tür', ({ group }) => GROUP_LABELS[group]),
  column.text('Kayıt', ({ title }) => title),
  column.figure('Tutar', ({ amount }) => amount),
  column.currency(),
  column.text('Şirket', ({ companyName }) => companyName),
  column.text('Banka', ({ bankName }) => bankName),
  column.text('Not', ({ note }) => note),
];

function Records({ answer: { records, totals, filterSummary } }: { answer: QueryAnswer }) {
  const goTo = useGoTo();
  const open = ({ sourceTable, companyId }: Row) => {
    const path = SOURCE_ROUTES[sourceTable ?? ''];
    return path ? [{ label: 'Kaydın ekranını aç', onSelect: () => void goTo({ path }, companyId) }] : [];
  };
  return (
    <>
      <div className="flex flex-wrap gap-3 empty:hidden">
        {totals.map(({ group, currency, count, figure }) => (
          <div
            key={`${group} ${currency}`}
            className="grid justify-items-start rounded-lg border bg-surface px-4 py-2"
          >
            <span className="text-muted text-xs">
              {GROUP_TOTAL_LABELS[group]} · {currency} · {formatInteger(count)} kayıt
            </span>
            <Figure value={figure} currency={currency} className="font-semibold text-lg" />
          </div>
        ))}
      </div>
      <DataTable
        data={records}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        caption="Sorguya uyan kayıtlar"
        exportTitle="Finans Sorgusu"
        exportScope={filterSummary ?? undefined}
        exportCompanyIds={[...new Set(records.map(({ companyId }) => companyId))]}
        storageKey="karar.finans-sorgusu"
        rowActions={open}
        emptyState={
          <EmptyState
            compact
            icon={SearchXIcon}
            title="Sorguya uyan kayıt yok"
            description="Dönemi genişletin veya başka bir kayıt türü yazın."
          />
        }
      />
    </>
  );
}

function Answer({ answer }: { answer: QueryAnswer }) {
  const { status, recognized, ignored, messages, infos, filterSummary, notes, unavailable } = answer;
  return (
    <>
      <div className="flex flex-wrap gap-2">
        <StatusBadge {...STATUS_BADGES[status]} />
        {recognized.map(({ type, label }) => (
          <StatusBadge key={`${type} ${label}`} hideSymbol label={`${RECOGNIZED_LABELS[type]}: ${label}`} />
        ))}
      </div>
      <FactList items={{ Aranan: filterSummary, 'Kullanılmayan sözcükler': ignored.join(', ') }} />
      <NoteList
        tone="warning"
        notes={[
          ...messages,
          ...unavailable.map(({ kind, reason }) => `${QUERY_KIND_LABELS[kind]}: ${reason}`),
        ]}
      />
      {filterSummary && <Records answer={answer} />}
      <NoteList notes={[...infos, ...notes]} />
    </>
  );
}

const PatternList = ({
  patterns,
  onPick,
}: {
  patterns: QueryAnswer['patterns'];
  onPick(example: string): void;
}) => (
  <CardSection title="Neler sorabilirsiniz?">
    <ul aria-label="Desteklenen sorgu kalıpları" className="grid grid-cols-2 gap-4">
      {patterns.map(({ pattern, description, example }) => (
        <li key={pattern} className="grid content-start justify-items-start gap-1">
          <code className="font-mono text-xs">{pattern}</code>
          <p className="text-muted text-sm">{description}</p>
          <Button variant="link" size="sm" onClick={() => onPick(example)}>
            Örnek: {example}
          </Button>
        </li>
      ))}
    </ul>
  </CardSection>
);

export function FinanceQueryPage() {
  const { companyId } = useKararScope();
  const [text, setText] = useKeptEntries('karar.sorgu', '');
  const [asked, setAsked] = useState('');
  const help = useApiQuery('karar.queryPatterns', {});
  const answer = useApiQuery(
    'karar.query',
    { text: asked, companyId },
    { enabled: asked !== '', staleTime: 0 },
  );
  function ask(question: string) {
    setText(question);
    if (question === asked) void answer.refetch();
    else setAsked(question);
  }
  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeader
        title="Finans Sorgusu"
        description="Ödeme, taksit, çek ve teminat vadelerini kısa bir soruyla arayın."
        ozet={false}
      />
      <form
        className="flex items-end gap-2"
        onSubmit={(event) => {
          event.preventDefault();
          ask(text);
        }}
      >
        <TextField
          className="grow"
          label="Sorunuz"
          placeholder="Örneğin: bu ay dolar taksitleri"
          maxLength={FINANCE_QUERY_MAX_LENGTH}
          value={text}
          onChange={setText}
        />
        <Button type="submit" disabled={!text.trim() || answer.isFetching}>
          <SearchIcon aria-hidden />
          Ara
        </Button>
      </form>
      {answer.error && (
        <QueryErrorNotice error={answer.error} what="Sorgunun yanıtı" onRetry={answer.refetch} />
      )}
      {answer.data && <Answer answer={answer.data} />}
      {help.error && <QueryErrorNotice error={help.error} what="Sorgu kalıpları" onRetry={help.refetch} />}
      {help.data && <PatternList patterns={help.data.patterns} onPick={ask} />}
    </div>
  );
}
