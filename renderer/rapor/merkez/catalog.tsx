/*
 * Lists the reports grouped by module and narrows them as the user types. Only the search text is
 * kept here; the chosen report belongs to the parent, which is told of a click and hands the
 * chosen code back for highlighting.
 */
import { LockIcon } from 'lucide-react';
import { useState } from 'react';
import { Input } from '#kit/primitives/input.tsx';
import { MODULE_LABELS } from '#shared/access/modules.ts';
import type { CatalogReport } from '#shared/contracts/rapor/rapor.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { groupByModule } from '../fields/report-fields.tsx';

interface Props {
  reports: readonly CatalogReport[];
  chosenCode: string | undefined;
  /**
   * Also called for a locked report: the lock is only marked here, and the parent decides what
   * choosing one shows.
   */
  onChoose(code: string): void;
}

/** Every report under its module, with a search. */
export function Catalog({ reports, chosenCode, onChoose }: Props) {
  const [search, setSearch] = useState('');
  // A search for "kredi risk" becomes two words. An empty search gives one empty word, which every
  // text includes, so the full list shows without a special case.
  const words = normalizeForSearch(search).split(/\s+/);
  const found = reports.filter(({ title, description, moduleId }) => {
    // Folded in the same way as the search, or the two would not match. The module label is part
    // of the text, so typing a module's name finds all its reports.
    const text = normalizeForSearch(`${title} ${description} ${MODULE_LABELS[moduleId]}`);
    // Each word must occur, but in any order and also inside longer words.
    return words.every((word) => text.includes(word));
  });
  return (
    <nav aria-label="Raporlar" className="flex h-104 flex-col rounded-lg border bg-surface shadow-raised">
      <div className="border-b p-3">
        <Input
          type="search"
          aria-label="Rapor ara"
          placeholder="Rapor ara"
          value={search}
          onChange={(event) => setSearch(event.target.value)}
        />
      </div>
      <div className="grid min-h-0 grid-cols-1 content-start gap-2 overflow-y-auto p-2">
        {!found.length && <p className="p-2 text-muted text-sm">Aramanıza uyan rapor yok.</p>}
        {groupByModule(found).map((group) => (
          <section key={group.label} className="grid grid-cols-1">
            <h2 className="px-2 py-1 font-medium text-muted text-xs">{group.label}</h2>
            {group.reports.map(({ code, title, lockedReason }) => (
              <button
                key={code}
                type="button"
                aria-pressed={code === chosenCode}
                title={lockedReason ?? undefined}
                className="flex items-center justify-between gap-2 rounded-md px-2 py-1.5 text-left text-sm hover:bg-hover focus-visible:-outline-offset-2 aria-pressed:bg-accent-soft aria-pressed:font-medium"
                onClick={() => onChoose(code)}
              >
                {title}
                {lockedReason && <LockIcon aria-label="Kilitli" className="size-3.5 shrink-0 text-muted" />}
              </button>
            ))}
          </section>
        ))}
      </div>
    </nav>
  );
}
