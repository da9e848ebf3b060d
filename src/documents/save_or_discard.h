// Before a new drawing begins, and at the end of the program: is the work to be saved or discarded?
#pragma once

enum TDiscard { DiscardAllButRelief = 0, DiscardByChoice = 1, DiscardAtExit = 255 };
enum TQueryOptions { QueryOpensPlate = 1, QueryShortForm = 2 };
enum TQueryAnswer { QueryCancelled = 0, QuerySaved = 1, QueryDiscarded = 2 };     // discarded also when there was nothing to ask

TQueryAnswer QuerySaveOrDiscard(TDiscard what, int options);
bool OfferSave(int subject, bool (*save)());         // before something else takes its place; false: it has to stay
bool OfferSaveRelief();                              // another drawing or project empties it too; not when it is in a file; false: it has to stay

void ClearTextStoreQuery();
void BlankTextLinesQuery();
