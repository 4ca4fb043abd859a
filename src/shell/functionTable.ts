/**
 * All functions of the menu in display order: menu id, title and route. The local platform also grants
 * permissions from this table.
 */
export const functionTable = [
  {
    id: 2008,
    title: '车辆调度',
    tone: 'blue',
    functions: [
      [2009, '用车申请', 'carApply'],
      [2178, '紧急用车申请', 'importantCarApply'],
      [2010, '用车审批', 'approvalList'],
      [2068, '车队分派', 'deptAssignmentList'],
      [2011, '车辆分派', 'assignmentList'],
      [2012, '车辆回场', 'backList'],
      [2013, '回访评价', 'scoreList'],
      [2070, '已完结申请', 'carApplyDoneList'],
      [2014, '用车查询', 'orderList'],
      [2071, '批量补单', 'repairList'],
      [2072, '其他用车申请', 'otherCarApply'],
      [2016, '租赁用车申请', 'socialborrowApply'],
    ],
  },
  {
    id: 2267,
    title: '业务申请',
    tone: 'teal',
    functions: [
      [2093, '车辆购置申请', 'carPurchaseApply'],
      [2100, '车辆处置申请', 'carDispositionApply'],
      [2169, '车辆上牌申请', 'carPlateApply'],
      ['2173', '通行证申请', 'carPassportApply'],
      [2203, '使用性质调整申请', 'carEstablishAdjustUseTypeApply'],
      [2206, '车辆调剂申请', 'carEstablishAdjustCarApply'],
      [2209, '车辆编制调整申请', 'carEstablishAdjustCarStatusApply'],
    ],
  },
  {
    id: 2268,
    title: '业务审批',
    tone: 'orange',
    functions: [
      [2097, '车辆购置审批', 'carPurchaseApprovalList'],
      [2101, '车辆处置审批', 'carDispositionApprovalList'],
      ['2170', '车牌上牌审批', 'carPlateApprovalList'],
      ['2174', '通行证审批', 'carPassportApprovalList'],
      [2204, '使用性质调整审批', 'carEstablishAdjustUseTypeApproval'],
      [2207, '车辆调剂审批', 'carEstablishAdjustCarApproval'],
      [2210, '车辆编制调整审批', 'carEstablishAdjustCarStatusApproval'],
    ],
  },
  {
    id: 2269,
    title: '业务查询',
    tone: 'violet',
    functions: [
      [2098, '车辆购置查询', 'carPurchaseQueryList'],
      [2102, '车辆处置查询', 'carDispositionQueryList'],
      ['2171', '车牌管理查询', 'carPlateQueryList'],
      ['2175', '通行证查询', 'carPassportQueryList'],
      [2205, '使用性质调整查询', 'carEstablishAdjustUseTypeQuery'],
      [2208, '车辆调剂查询', 'carEstablishAdjustCarQuery'],
      [2211, '车辆编制调整查询', 'carEstablishAdjustCarStatusQuery'],
    ],
  },
  {
    id: 2240,
    title: '车辆维保管理',
    tone: 'green',
    functions: [
      [2241, '维保申请', 'repairapply'],
      [2242, '维保审批', 'repaircheckList'],
      [2243, '维保查询', 'repairqueryList'],
    ],
  },
  {
    id: 2226,
    title: '车辆保险管理',
    tone: 'blue',
    functions: [
      [2227, '保险申请', 'Insuranceapply'],
      [2228, '保险审批', 'InsurancecheckList'],
      [2229, '保险查询', 'InsurancequeryList'],
    ],
  },
  {
    id: 2278,
    title: '社会化租赁',
    tone: 'teal',
    functions: [
      [2283, '租赁用车分派', 'rentassignmentList'],
      [2284, '租赁用车回场', 'rentbackList'],
      [2285, '租赁用车补单', 'rentrepairList'],
    ],
  },
  {
    id: 2015,
    title: '社会化租赁',
    tone: 'teal',
    functions: [
      [2018, '租赁订单查询', 'queryList'],
      [2150, '部门使用情况分析', 'socialmoneyList'],
      [2151, '统计分析报表', 'leaseAnalysisReport'],
    ],
  },
  { id: 2077, title: '电子围栏', tone: 'green', functions: [[2078, '围栏设置', 'carFenceIndex']] },
  {
    id: 2087,
    title: '监督检查',
    tone: 'red',
    functions: [
      [2152, '监督检查信息管理', 'supervisionCheckList'],
      [2088, '智能监管', 'alarmList'],
      [2104, '超编制配备车辆', 'privilegeCarList'],
      [2158, '超标准配置车辆', 'privilegeStandardList'],
      [2089, '违章管理', 'carViolationList'],
    ],
  },
  {
    id: 2034,
    title: '运营管理',
    tone: 'violet',
    functions: [
      [2039, '部门用车分析', 'departmentUseCarAnalysis'],
      [2271, '车辆运行报表', 'caruseCostList'],
      [2099, '部门月度用车趋势', 'departmentUseCarTrend'],
      [2044, '司机出车分析', 'departmentUseCarOutAnalysis'],
      [2135, '司机考核报表', 'departmentUseCarOutStatement'],
      [2045, '车辆里程油耗分析', 'carLongOil'],
      ['2043', '行驶轨迹', 'carTrajectory'],
    ],
  },
  {
    id: 2050,
    title: '车辆运营费用分析',
    tone: 'orange',
    functions: [
      [2090, '车辆费用报表', 'carCostList'],
      [2224, '单位费用总览', 'unitCostList'],
      [2051, '能耗费用', 'oilCostList'],
      [2052, 'ETC费用', 'etcCostList'],
      [2054, '保险费用', 'insuranceCostList'],
      [2055, '维保费用', 'maintenanceCostList'],
      [2056, '年检费用', 'inspectionCostList'],
      [2057, '其他费用', 'otherCostList'],
    ],
  },
] as const

/**
 * Union of the route names in the table: the indexes go through the groups, then their rows, then
 * the third position of a row. The row of 2009, for example, contributes 'carApply'. This relies
 * on `as const`; without it the literals would widen and the union would be lost. The route must
 * stay third in each row, or the type picks up another column. Keep in mind that some ids are
 * strings, such as '2173', so compare ids as text, and that groups 2278 and 2015 share a title, so
 * only the id tells them apart.
 */
export type FunctionRoute = (typeof functionTable)[number]['functions'][number][2]
