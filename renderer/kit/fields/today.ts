import { localDateIso } from '#shared/dates/iso-date.ts';

export const todayLocal = (): string => localDateIso(new Date());
