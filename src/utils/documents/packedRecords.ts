/**
 * Records of one row, laid out field by field for the store. The browser unpacks a few long lists much sooner than
 * thousands of small objects, and a value that all records share is written once.
 */

/** What stood in one place of many records, in their order. */
type Column =
  | { kind: "values"; values: readonly unknown[] }
  | { kind: "same"; value: unknown }
  | { kind: "words"; words: readonly string[]; places: Uint8Array }
  | { kind: "lists"; lengths: Uint32Array; items: Column }
  | { kind: "maps"; forms: readonly Form[] };

/** Records with the same fields in the same order. */
interface Form {
  names: readonly string[];
  /** Where these records stand among all. */
  at: Uint32Array;
  fields: readonly Column[];
}

export type PackedRecords = Column;

export function packRecords(values: readonly unknown[]): PackedRecords {
  if (values.length > 0 && values.every(Array.isArray)) {
    const lists = values as unknown[][];
    return {
      kind: "lists",
      lengths: Uint32Array.from(lists, ({ length }) => length),
      items: packRecords(lists.flat()),
    };
  }
  if (values.length > 0 && values.every(isPlainMap)) return packMaps(values);
  return packValues(values);
}

function packMaps(maps: readonly Record<string, unknown>[]): Column {
  const forms = new Map<string, { names: string[]; at: number[] }>();
  maps.forEach((map, at) => {
    const names = Object.keys(map);
    const form = names.join("\u0000");
    const known = forms.get(form);
    if (known) known.at.push(at);
    else forms.set(form, { names, at: [at] });
  });
  // Maps by id have other names each time; there is nothing to share.
  if (forms.size > 1 && forms.size > maps.length / 4) return { kind: "values", values: maps };
  return {
    kind: "maps",
    forms: Array.from(forms.values(), ({ names, at }) => ({
      names,
      at: Uint32Array.from(at),
      fields: names.map((name) => packRecords(at.map((place) => maps[place]![name]))),
    })),
  };
}

function packValues(values: readonly unknown[]): Column {
  const first = values[0];
  if (values.length > 1 && values.every((value) => Object.is(value, first))) return { kind: "same", value: first };
  if (!values.every((value) => typeof value === "string")) return { kind: "values", values };
  const places = new Map<string, number>();
  for (const word of values) {
    if (!places.has(word)) places.set(word, places.size);
    if (places.size > 256 || places.size > values.length / 2) return { kind: "values", values };
  }
  return { kind: "words", words: [...places.keys()], places: Uint8Array.from(values, (word) => places.get(word)!) };
}

const isPlainMap = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" &&
  value !== null &&
  Object.getPrototypeOf(value) === Object.prototype &&
  !Object.hasOwn(value, "__proto__");

/** The records as they were: plain objects with their fields in the same order. */
export function unpackRecords(column: PackedRecords, count: number): unknown[] {
  switch (column.kind) {
    case "values":
      return column.values as unknown[];
    case "same":
      return new Array(count).fill(column.value);
    case "words":
      return Array.from(column.places, (place) => column.words[place]);
    case "lists":
      return unpackLists(column.lengths, column.items);
    case "maps":
      return unpackMaps(column.forms, count);
  }
}

function unpackLists(lengths: Uint32Array, packed: Column): unknown[] {
  const items = unpackRecords(
    packed,
    lengths.reduce((sum, length) => sum + length, 0),
  );
  let from = 0;
  return Array.from(lengths, (length) => {
    from += length;
    return items.slice(from - length, from);
  });
}

function unpackMaps(forms: readonly Form[], count: number): unknown[] {
  const all = new Array<unknown>(count);
  for (const { names, at, fields } of forms) {
    // Copies of one object are made much faster than objects field by field; what all share is already in it.
    const sample: Record<string, unknown> = {};
    names.forEach((name, field) => {
      const column = fields[field]!;
      sample[name] = column.kind === "same" ? column.value : undefined;
    });
    const maps = Array.from(at, () => ({ ...sample }));
    names.forEach((name, field) => {
      const column = fields[field]!;
      if (column.kind === "same") return;
      const values = unpackRecords(column, at.length);
      for (let place = 0; place < maps.length; place++) maps[place]![name] = values[place];
    });
    for (let place = 0; place < maps.length; place++) all[at[place]!] = maps[place];
  }
  return all;
}
