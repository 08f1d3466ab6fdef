/*
 * Gathers the notification contracts into one readonly tuple, keeping their order.
 */
import { bildirimContracts } from './bildirim.ts';

export const bildirimOperations = [...bildirimContracts] as const;
