import { z } from 'zod';
import { type FigureUnit, figure, missing } from '../../money/figure.ts';
import { type FigureDto, toFigureDto } from '../../wire/figure-dto.ts';

/** The first action that fills a waiting card, and the screen where it is done. */
export const cardStepSchema = z.object({ title: z.string(), description: z.string(), path: z.string() });
export type CardStep = z.output<typeof cardStepSchema>;

export const cardLinkSchema = z.object({
  path: z.string(),
  search: z.record(z.string(), z.string()).optional(),
});
export type CardLink = z.output<typeof cardLinkSchema>;

/** With what every card of the overview begins: it has content, waits for records, or is closed to the user. */
export const cardStateSchema = z.object({
  state: z.enum(['dolu', 'bekliyor', 'kilitli']),
  message: z.string().nullable(),
  firstStep: cardStepSchema.nullable(),
});
export type CardState = z.output<typeof cardStateSchema>;

export const filled = (message: string | null = null, firstStep: CardStep | null = null): CardState => ({
  state: 'dolu',
  message,
  firstStep,
});

export const waiting = (message: string, firstStep: CardStep | null): CardState => ({
  state: 'bekliyor',
  message,
  firstStep,
});

export const locked = (reason: string): CardState => ({ state: 'kilitli', message: reason, firstStep: null });

export const step = (title: string, description: string, path: string): CardStep => ({
  title,
  description,
  path,
});

export const countFigure = (count: number): FigureDto => toFigureDto(figure(count, [], { unit: 'adet' }));

export const waitingFigure = (note: string, inputs: readonly string[], unit?: FigureUnit): FigureDto =>
  toFigureDto(missing(note, [], inputs, unit));

export const lockedFigure = (reason: string): FigureDto => toFigureDto(missing(reason));
