/** What a family of exemption records has to say, each sentence under its record's name. */
export interface ExemptionNotes {
  critical: string[];
  attention: string[];
  next: string[];
}

export const emptyNotes = (): ExemptionNotes => ({ critical: [], attention: [], next: [] });
