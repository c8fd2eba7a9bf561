import { sql } from 'drizzle-orm';
import { customType, integer } from 'drizzle-orm/sqlite-core';
import { fromStoredTime, toStoredTime } from '../stored-time';

export const moment = customType<{ data: Date; driverData: string }>({
  dataType: () => 'datetime',
  toDriver: toStoredTime,
  fromDriver: fromStoredTime,
});

/** A moment kept in the ISO form with "T" and "Z", as a few columns always had it. */
export const isoMoment = customType<{ data: Date; driverData: string }>({
  dataType: () => 'datetime',
  toDriver: (value) => value.toISOString(),
  fromDriver: fromStoredTime,
});

export const flag = () => integer({ mode: 'boolean' });

export const generatedId = () => integer().primaryKey({ autoIncrement: true });

const now = sql`(datetime('now'))`;

export const createdAt = () => moment().notNull().default(now);

/** Follows every update that gives no value of its own. */
export const updatedAt = () =>
  moment()
    .notNull()
    .default(now)
    .$onUpdate(() => now);
