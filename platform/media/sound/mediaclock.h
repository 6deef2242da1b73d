// The time that media play by. ORVIK_MEDIA_SPEED makes it run faster, so that programs can be
// tested with long recordings.
#pragma once

double mediaSpeed();
double mediaSeconds();
void mediaSleep(double seconds);
