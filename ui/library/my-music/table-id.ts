/** Under this name the table's columns and its folded filters are saved. */
export const TABLE_ID = 'music';
