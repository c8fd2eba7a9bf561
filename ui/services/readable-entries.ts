import { z } from 'zod';

/** A list of which the entries count that can be read: one odd entry keeps nobody from the others. */
export const readableEntries = <Entry extends z.ZodType>(entry: Entry) =>
  z.array(z.unknown()).transform((list) =>
    list.flatMap((one): z.output<Entry>[] => {
      const { success, data } = entry.safeParse(one);
      return success ? [data] : [];
    }),
  );
