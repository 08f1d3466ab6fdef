/*
 * Draws a square grid of the active programmes in which each cell off the diagonal shows how its
 * row and its column get along. The programme codes serve as both the headers and the rows, and a
 * rule is looked up for a pair in either order, so one stored rule fills two cells. The relation
 * and its verified flag become a badge, and a click hands the pair with the rule found to onCell.
 * Nothing is loaded or saved here.
 */
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { DestekKural, DestekProgram } from '#shared/contracts/tesvik/destek/programs.ts';
import { COMPAT_RELATION_LABELS, type CompatRelation } from '#shared/tesvik/destek/catalogue.ts';
import type { Pair } from './catalogue-forms.ts';

/** A cell has room for two words; the whole sentence stands in its tooltip. */
const SHORT: Readonly<Record<CompatRelation, { label: string; tone: Tone }>> = {
  dogrulanmali: { label: 'Doğrulanmalı', tone: 'warning' },
  birlikte_kullanilabilir: { label: 'Birlikte', tone: 'success' },
  farkli_gider_pay_donem: { label: 'Ayrı gider', tone: 'info' },
  birlikte_kullanilamaz: { label: 'Birlikte olmaz', tone: 'danger' },
};

interface RelationBadgeProps {
  relation: CompatRelation;
  verified: boolean;
}

function RelationBadge({ relation, verified }: RelationBadgeProps) {
  // The stored relation shows only once it is verified: birlikte_kullanilamaz with verified false
  // gives the "Doğrulanmalı" warning, not the red badge.
  const shown = verified ? relation : 'dogrulanmali';
  return <StatusBadge {...SHORT[shown]} description={COMPAT_RELATION_LABELS[shown]} />;
}

interface Props {
  programs: readonly DestekProgram[];
  rules: readonly DestekKural[];
  canEdit: boolean;
  /**
   * The pair comes in row and column order, which may be the reverse of the order stored in the
   * rule. An undefined rule means that the pair has no active one.
   */
  onCell(pair: Pair, rule: DestekKural | undefined): void;
}

/** What holds between every two programmes; both halves show the same rule. */
export function Matrix({ programs, rules, canEdit, onCell }: Props) {
  const codes = programs.filter(({ status }) => status === 'aktif').map(({ code }) => code);
  // With a single programme the grid would hold nothing but its diagonal.
  if (codes.length < 2)
    return (
      <EmptyState
        title="Matris için en az iki program gerekli"
        description="Programları ekledikten sonra her çift için ilişkiyi dayanağıyla yazabilirsiniz. Yazılmayan her hücre 'Kaynak doğrulaması gerekiyor' sayılır."
      />
    );
  // The first match wins, so if two active rules name the same pair, the earlier one in the list
  // is shown in both cells.
  const ruleOf = (first: string, second: string) =>
    rules.find(
      ({ status, programACode, programBCode }) =>
        status === 'aktif' &&
        ((programACode === first && programBCode === second) ||
          (programACode === second && programBCode === first)),
    );
  return (
    <PlainTable caption="Program uyumluluk matrisi" headers={['Program', ...codes]}>
      {codes.map((row) => (
        <tr key={row}>
          <th scope="row">{row}</th>
          {codes.map((column) => {
            if (column === row) return <td key={column}>—</td>;
            const rule = ruleOf(row, column);
            return (
              <td key={column}>
                <button
                  type="button"
                  aria-label={`${row} ile ${column} ilişkisi`}
                  className="rounded-full"
                  disabled={!canEdit}
                  onClick={() => onCell({ programACode: row, programBCode: column }, rule)}
                >
                  <RelationBadge
                    relation={rule?.relation ?? 'dogrulanmali'}
                    verified={rule?.verified ?? false}
                  />
                </button>
              </td>
            );
          })}
        </tr>
      ))}
    </PlainTable>
  );
}
