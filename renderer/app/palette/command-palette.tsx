/*
 * Shows a search dialog whose rows change with the typed text and are chosen by keyboard or mouse.
 * The focus stays in the input; the highlighted row is only an index, which the input announces
 * through aria-activedescendant. Rows and the searching flag come from usePaletteRows, and every
 * choice ends in the function from useChooseRow.
 */
import { SearchIcon } from 'lucide-react';
import { type KeyboardEvent, useEffect, useEffectEvent, useState } from 'react';
import { Dialog, DialogContent, DialogTitle } from '#kit/primitives/dialog.tsx';
import { HelpRowItem, RecordRowItem, rowId, ScreenRowItem } from './rows.tsx';
import { useChooseRow } from './use-choose-row.ts';
import { type PaletteRow, usePaletteRows } from './use-palette-rows.ts';

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
}

/** The window's one search: screens, records and the help booklet. */
export function CommandPalette({ open, onOpenChange }: Props) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent
        showCloseButton={false}
        aria-describedby={undefined}
        className="mt-[10vh] max-w-[min(42rem,calc(100vw-2rem))] gap-0 overflow-hidden p-0"
      >
        <DialogTitle className="sr-only">Ekran, kayıt ve yardım arama</DialogTitle>
        <Search close={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  );
}

const HEADINGS: Readonly<Record<PaletteRow['type'], string>> = {
  ekran: 'Ekranlar',
  kayit: 'Kayıtlar',
  yardim: 'Yardım',
};

/**
 * The kind is part of a record's key, so two records of different kinds with the same id stay
 * apart.
 */
const rowKey = (row: PaletteRow) => {
  if (row.type === 'ekran') return row.screen.path;
  return row.type === 'kayit' ? `${row.record.kind} ${row.record.id}` : `yardim ${row.help.id}`;
};

function Search({ close }: { close(): void }) {
  const [query, setQuery] = useState('');
  const [wanted, setActive] = useState(0);
  const { rows, searching } = usePaletteRows(query);
  const choose = useChooseRow(close);
  const last = Math.max(rows.length - 1, 0);
  // The wanted index may outlast a shrinking list: with wanted 7 and three rows left, last is 2
  // and so is active. With no rows active is 0 and rows[0] is undefined.
  const active = Math.min(wanted, last);

  useEffect(() => {
    document.getElementById(rowId(active))?.scrollIntoView({ block: 'nearest' });
  }, [active]);

  // Whoever types faster than the search answers gets what he has typed, not what stood there before.
  const [entered, setEntered] = useState(false);
  // A screen row is chosen at once, even during a search. For another row, or none yet, Enter is
  // only remembered until the search has ended.
  const enter = () => (searching && rows[active]?.type !== 'ekran' ? setEntered(true) : choose(rows[active]));
  // As an effect event it sees the latest rows and highlight when called, without making them
  // dependencies of the effect below.
  const chooseFound = useEffectEvent(() => void choose(rows[active]));
  useEffect(() => {
    if (!entered || searching) return;
    // The flag is cleared along with the choice, so one Enter chooses only once.
    setEntered(false);
    chooseFound();
  }, [entered, searching]);

  const onKeyDown = (event: KeyboardEvent) => {
    const steps: Readonly<Record<string, () => void>> = {
      // Steps start from the clamped index, not the wanted one: with wanted 7 and three rows,
      // ArrowUp goes to 1.
      ArrowDown: () => setActive(Math.min(active + 1, last)),
      ArrowUp: () => setActive(Math.max(active - 1, 0)),
      Enter: () => void enter(),
    };
    const step = steps[event.key];
    // Other keys keep their normal effect, so typing works; the handled arrows must not move the
    // caret.
    if (!step) return;
    event.preventDefault();
    step();
  };

  return (
    <>
      <div className="flex h-12 items-center gap-3 border-b px-4">
        <SearchIcon aria-hidden className="size-4 shrink-0 text-muted" />
        <input
          role="combobox"
          aria-label="Arama"
          aria-expanded
          aria-controls="arama-sonuclari"
          aria-activedescendant={rows.length ? rowId(active) : undefined}
          placeholder="Ekran, kayıt veya yardım konusu yazın"
          value={query}
          onChange={(event) => {
            // New text starts again at the first row and drops a remembered Enter, which was meant
            // for the earlier text.
            setQuery(event.target.value);
            setActive(0);
            setEntered(false);
          }}
          onKeyDown={onKeyDown}
          className="h-full min-w-0 flex-1 bg-transparent outline-none placeholder:text-muted"
        />
      </div>
      <div
        id="arama-sonuclari"
        role="listbox"
        aria-label="Sonuçlar"
        // The search field keeps the focus.
        onMouseDown={(event) => event.preventDefault()}
        className="max-h-[55vh] overflow-y-auto p-1.5"
      >
        {rows.map((row, index) => {
          // A heading appears wherever the type changes, so rows of one type must stand together
          // or their heading repeats. Before index 0 there is no row, so the first one gets a
          // heading.
          const first = row.type !== rows[index - 1]?.type;
          const shared = {
            index,
            selected: index === active,
            heading: first ? HEADINGS[row.type] : undefined,
            onHover: setActive,
            onChoose: () => void choose(row),
          };
          const key = rowKey(row);
          if (row.type === 'ekran') return <ScreenRowItem key={key} screen={row.screen} {...shared} />;
          if (row.type === 'kayit') return <RecordRowItem key={key} record={row.record} {...shared} />;
          return <HelpRowItem key={key} help={row.help} {...shared} />;
        })}
        {!rows.length && <p className="px-3 py-8 text-center text-muted">“{query}” için sonuç yok.</p>}
      </div>
    </>
  );
}
