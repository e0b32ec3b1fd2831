import { type Catalogue, quoteName } from '../database/catalogue';
import { Refusal } from '../refusal';

interface Relation {
  isList: boolean;
  /** The join condition between the two tables under the given aliases. */
  on(parentAlias: string, childAlias: string): string;
}

function relation(isList: boolean, parentColumns: string[], childColumns: string[]): Relation {
  const pairs = parentColumns.map((column, index) => [column, childColumns[index] ?? ''].map(quoteName));
  return {
    isList,
    on: (parent, child) => pairs.map(([own, other]) => `${parent}.${own} = ${child}.${other}`).join(' and '),
  };
}

/** How `child` is embedded in `parent`: by their one foreign key, or the one whose name or column is hinted. */
export function findRelation(catalogue: Catalogue, parent: string, child: string, hint?: string): Relation {
  const keys = catalogue.foreignKeys.filter(
    (key) => !hint || key.name === hint || key.columns.includes(hint),
  );
  const [found, ...others] = [
    ...keys
      .filter((key) => key.table === parent && key.target === child)
      .map((key) => relation(false, key.columns, key.targetColumns)),
    ...keys
      .filter((key) => key.table === child && key.target === parent)
      .map((key) => relation(!key.isUnique, key.targetColumns, key.columns)),
  ];
  const pair = `'${parent}' and '${child}'`;
  if (!found) {
    throw new Refusal(400, `Could not find a relationship between ${pair} in the schema cache`, 'PGRST200');
  }
  if (others.length > 0) {
    throw new Refusal(
      400,
      `Could not embed because more than one relationship was found for ${pair}`,
      'PGRST201',
    );
  }
  return found;
}
