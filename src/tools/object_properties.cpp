#include "tools/object_properties.h"

#include "shell/services/not_built.h"

int ObjectNumberOfZ(float) { NotBuilt("ObjectNumberOfZ"); return NoObject; }
float ObjectNumberInZ(float z, int) { NotBuilt("ObjectNumberInZ"); return z; }
int NextObjectNumber() { NotBuilt("NextObjectNumber"); return 1; }
std::string ObjectNumberText(int) { NotBuilt("ObjectNumberText"); return {}; }
std::string ReadObjectProperties(int) { NotBuilt("ReadObjectProperties"); return {}; }
bool WriteObjectProperties(int, std::string_view) { NotBuilt("WriteObjectProperties"); return false; }
bool WriteObjectProperties(const std::vector<TObjectProperties>&) { NotBuilt("WriteObjectProperties"); return false; }
void DeleteObjectProperties(int) { NotBuilt("DeleteObjectProperties"); }
void StoreRELIEFProperty(int, std::string_view) { NotBuilt("StoreRELIEFProperty"); }
const TPropertyKind* FindPropertyKind(int) { NotBuilt("FindPropertyKind"); return nullptr; }
int PropertyTypeOf(int) { NotBuilt("PropertyTypeOf"); return 0; }
std::string PropertyLine(std::string_view, std::string_view) { NotBuilt("PropertyLine"); return {}; }
std::string_view PropertyValues(std::string_view, std::string_view) { NotBuilt("PropertyValues"); return {}; }
float ParseNumber(std::string_view&, float missing) { NotBuilt("ParseNumber"); return missing; }
int ParseByte(std::string_view&, int missing) { NotBuilt("ParseByte"); return missing; }
int ParseSmallInt(std::string_view&) { NotBuilt("ParseSmallInt"); return 0; }
std::string_view ParseToken(std::string_view&) { NotBuilt("ParseToken"); return {}; }
std::string QuoteText(std::string_view) { NotBuilt("QuoteText"); return {}; }
std::string ReliefObjectBackupName(int) { NotBuilt("ReliefObjectBackupName"); return {}; }
void KeepReliefObjectBackup(int) { NotBuilt("KeepReliefObjectBackup"); }
void RegisterSldObject(float, TObjectNumbers&) { NotBuilt("RegisterSldObject"); }
std::string SldProperties(const TObjectNumbers&) { NotBuilt("SldProperties"); return {}; }
bool ReplaceObjectProperties(std::string_view) { NotBuilt("ReplaceObjectProperties"); return false; }
std::vector<TRenumberedObject> MergeObjectProperties(std::string_view) { NotBuilt("MergeObjectProperties"); return {}; }
