#include "interface/histogram_ctrl.h"

const MessageMap& CHistogramCtrl::GetMessageMap() const { return CButton::GetMessageMap(); }
void CHistogramCtrl::SetImage(HIMAGE) {}
void CHistogramCtrl::SetChannel(BYTE next) { channel = next; }
CHistogramCtrl::Statistics CHistogramCtrl::GetStatistics() const { return {}; }
CHistogramCtrl::Levels CHistogramCtrl::GetLevelStatistics() const { return {}; }
