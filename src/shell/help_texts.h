#pragma once
#include "ui/help_texts.h"
