import type { Decimal } from '../../../money/decimal.ts';
import type { Answer } from '../catalogue.ts';
import type { GumrukEventKind, GumrukPathway, GumrukPermit, GumrukTaxKind } from './vocabulary.ts';

export interface GumrukItemData {
  id: string;
  label: string;
  gtip: string | null;
  description: string | null;
  unit: string | null;
  approvedQty: Decimal | null;
  /** In the document's currency. */
  approvedValue: Decimal | null;
  currency: string | null;
  purpose: string | null;
  permit: GumrukPermit;
}

export interface GumrukLineTax {
  assessed: Decimal | null;
  exempt: Answer;
  paid: Decimal | null;
}

export interface GumrukLineData {
  declarationId: string;
  declarationNo: string | null;
  declarationDate: string;
  itemId: string;
  qty: Decimal;
  value: Decimal | null;
  currency: string | null;
  fxRate: Decimal | null;
  fxDate: string | null;
  taxes: Readonly<Record<GumrukTaxKind, GumrukLineTax>>;
}

export interface GumrukEventData {
  id: string;
  itemId: string;
  kind: GumrukEventKind;
  date: string;
  /** Of a revision: the new approved quantity. */
  qty: Decimal | null;
  note: string | null;
}

export interface GumrukDocument {
  typeCode: string | null;
  number: string | null;
  date: string | null;
  validUntil: string | null;
  /** The user has looked the type up in the official list. */
  verified: boolean;
}

/** A customs exemption file's active records, judged as of `today`. */
export interface GumrukFileData {
  pathway: GumrukPathway;
  hasProject: boolean;
  /** Why nothing imported on a day is for the project's research: it was cancelled, or its centre or zone had lost it. */
  outsideProject?(day: string): string | null;
  closed: boolean;
  today: string;
  document: GumrukDocument;
  items: readonly GumrukItemData[];
  lines: readonly GumrukLineData[];
  /** By date, then as they were recorded. */
  events: readonly GumrukEventData[];
}

export const declarationName = ({ declarationNo, declarationId }: GumrukLineData): string =>
  declarationNo || declarationId;
