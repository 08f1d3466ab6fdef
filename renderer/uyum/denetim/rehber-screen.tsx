/*
 * Shows the audit guide: an introduction, topic cards and a table of scenarios, all from a single
 * query that takes no parameters. Searching therefore happens here, on data already loaded. The
 * search text comes from the URL filters, is normalized once per render and is then tested against
 * each topic and each catalogue row by the same matches function. The disclaimer and the filter
 * bar stand outside the query's result, so they don't depend on it.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { AuditGuide } from '#shared/contracts/denetim/audit-risk.ts';
import { agencyText, familyLabel } from '#shared/denetim/audit/labels.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { Answered } from '../../analiz/frame/answered.tsx';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { AuditDisclaimer, DenetimRaporAl, Panel } from './frame/parts.tsx';
import { useAuditScope } from './frame/scope.ts';

/**
 * Typed by a catalogue row, so the accessors below are checked against the contract.
 */
const { text, count } = columnsOf<AuditGuide['catalog'][number]>();
/**
 * Built once at module level, so the table gets the same array on every render. The scenario code
 * is searched and serves as row id but has no column, so a row can match on something that isn't
 * visible in it.
 */
const COLUMNS = [
  text('Senaryo', ({ title }) => title, { wrap: true, givesWay: false }),
  text('Neye bakar', ({ whatItChecks }) => whatItChecks, { wrap: true, givesWay: false }),
  text('Aile', ({ family }) => familyLabel(family), { wrap: true }),
  text('Kurum', ({ agencies }) => agencyText(agencies), { wrap: true }),
  count('Ağırlık', ({ weight }) => weight),
];

export function RehberPage() {
  const [filters, setFilters] = useUrlFilters();
  const query = normalizeForSearch(String(filters.ara ?? ''));
  // Both sides must be normalized alike, or differences that folding removes would hide a match.
  // The whole query has to occur within one text: words split between a title and its owner don't
  // match together.
  const matches = (...texts: string[]) => texts.some((each) => normalizeForSearch(each).includes(query));
  // Two hooks are called inside this markup. That works because they run on every render; placing
  // them behind a condition would break the hook order. The empty state belongs to the table
  // alone, so when no topic matches, the catalogue heading directly follows the introduction.
  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeader
        title="Denetim Rehberi"
        description="Risk analizinde neye bakılır, nelere dikkat edilir ve yazı gelirse ne yapılır."
        actions={<DenetimRaporAl scope={useAuditScope()} rehber />}
      />
      <FilterBar
        filters={[{ kind: 'search', key: 'ara', label: 'Rehberde ara' }]}
        values={filters}
        onChange={setFilters}
      />
      <Answered query={useApiQuery('denetim.rehber', {})} what="Denetim rehberi">
        {({ intro, topics, catalog }) => (
          <>
            <Notice>{intro.join(' ')}</Notice>
            {topics
              .filter(({ title, owner, summary, facts, checklist, ifLetter }) =>
                matches(
                  title,
                  owner,
                  ...summary,
                  ...facts.map((fact) => fact.text),
                  ...checklist,
                  ...ifLetter,
                ),
              )
              .map((topic) => (
                <TopicCard key={topic.id} topic={topic} />
              ))}
            <h2 className="font-semibold">Senaryo kataloğu</h2>
            <DataTable
              caption="Senaryo kataloğu"
              storageKey="uyum.denetim-katalogu"
              columns={COLUMNS}
              getRowId={({ code }) => code}
              data={catalog.filter(({ code, title, whatItChecks, family }) =>
                matches(code, title, whatItChecks, familyLabel(family)),
              )}
              emptyState={
                <EmptyState
                  compact
                  title="Aramayla eşleşen senaryo yok"
                  description="Başka bir sözcük deneyin."
                />
              }
            />
          </>
        )}
      </Answered>
      <AuditDisclaimer />
    </div>
  );
}

/**
 * Paragraphs are keyed by their own text and sources by their title, so both must be unique within
 * a topic. A fact is followed by its sources in brackets, as in "text (publisher, date; publisher,
 * date)". A source date of kind "erisim" is marked as the day of access, and the address is
 * printed as plain text that may break anywhere, not as a link.
 */
function TopicCard({
  topic: { title, owner, summary, facts, checklist, ifLetter, sources },
}: {
  topic: AuditGuide['topics'][number];
}) {
  return (
    <Card title={title} description={owner} className="grid-cols-1 text-sm">
      {summary.map((paragraph) => (
        <p key={paragraph}>{paragraph}</p>
      ))}
      {facts.length > 0 && (
        <BulletList
          emptyText=""
          items={facts.map(
            (fact) =>
              `${fact.text} (${fact.sources.map(({ publisher, date }) => `${publisher}, ${date}`).join('; ')})`,
          )}
        />
      )}
      <div className="grid grid-cols-2 gap-3">
        <Panel title="Nelere dikkat">
          <BulletList items={checklist} emptyText="" />
        </Panel>
        <Panel title="Yazı gelirse ne yapmalı">
          <ol className="list-decimal pl-5">
            {ifLetter.map(eachText((step, key) => <li key={key}>{step}</li>))}
          </ol>
        </Panel>
      </div>
      <div className="text-muted text-xs">
        <h4 className="font-medium">Kaynaklar</h4>
        {sources.map(({ title: name, publisher, date, dateKind, url }) => (
          <p key={name}>
            {`${name} — ${publisher} (${dateKind === 'erisim' ? 'erişim ' : ''}${date}) · `}
            <span className="break-all font-mono">{url}</span>
          </p>
        ))}
      </div>
    </Card>
  );
}
