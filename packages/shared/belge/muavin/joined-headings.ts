import { withJoinedHeadings } from '../../sheets/joined-headings.ts';
import type { SheetData } from '../../sheets/sheet.ts';
import { foldText } from '../../text/folding.ts';
import { beginsWithCode } from './account-rows.ts';
import { classifyHeader, detectLedgerLayout } from './layout.ts';

/** The ledger with one heading for each column, where they stand in two rows. */
export const withHeadingsJoined = (sheet: SheetData): SheetData =>
  withJoinedHeadings(sheet, {
    fieldOf: classifyHeader,
    nameOf: (group, own) =>
      /^(borc|alacak|ba|b a|tutar)/.test(foldText(own)) ? `${own} ${group}` : `${group} ${own}`,
    isEntry: beginsWithCode,
    detect: detectLedgerLayout,
  });
