// Staff, devices, alarms and the map.

const roleName = role => ({admin: say('Administrator', '管理员'), 'admin-branch': say('Branch administrator', '分支管理员'),
                           'admin-video': say('Video administrator', '视频管理员')})[role] || say('User', '普通用户');

pages.staff = async () => {
    const data = await organisation();
    const people = data.accounts.map(account => [account.name, account.phone, roleName(account.role),
        account.isDisabled ? h('span.state.off', say('Disabled', '已停用')) : h('span.state', say('Active', '正常'))]);
    show(heading(data.name, button('template', say('Download import template', '下载导入模板'), () => download('/pages/staff.csv', 'staff.csv'))),
         card(say('Staff', '人员'), table([say('Name', '姓名'), say('Phone', '手机号'), say('Role', '角色'), say('Status', '状态')], people)),
         card(say('Branches', '分支机构'), table([say('Name', '名称'), say('Address', '地址')], data.branches.map(branch => [branch.name, branch.location]))));
};

async function devicePage(title, actionsOf) {
    const {cameras} = await organisation();
    const rows = cameras.map(camera => [camera.name, camera.branchName, camera.serialNumber, stateOf(camera.isOnline), h('.row', actionsOf(camera))]);
    show(heading(title), h('.card', table([say('Device', '设备'), say('Branch', '所属分支'), say('Serial number', '序列号'), say('Status', '状态'), ''], rows)));
}

pages.devices = () => devicePage(say('Devices', '设备管理'), () => []);

pages.offlineAlarms = async () => {
    const draw = () => devicePage(say('Offline alarms', '离线告警'), camera => camera.family >= 4
        ? button(camera.deviceId, say('Details', '详情'), () => tell('DetailInfo', {deviceId: camera.deviceId}))
        : [h('small', camera.hasOfflineAlarm ? say('Alarm on', '已开启告警') : ''),
           button(camera.deviceId, say('Settings', '告警设置'), () => QtBridge_PopupCallBack(JSON.stringify(camera.deviceId), camera.name))]);
    window.QtBridge_Call_FinishEditAlarm = draw;
    await draw();
};

pages.alarmCentre = async () => {
    const draw = () => devicePage(say('Alarm subscriptions', '告警订阅'), camera => [
        h('small', camera.subscriptionCount ? say('Subscribed: ', '已订阅：') + camera.subscriptionCount : ''),
        button(camera.deviceId, say('Subscribe', '订阅设置'),
               () => send('PopupCallBackSubscribe', {cameraId: camera.id, mac: camera.deviceId, cameraBranchId: camera.branch}))]);
    onMessage('FinishEditSubscribe', draw);
    await draw();
};

// The events of the device in the query, or of all devices. The client plays what it gets a serial number for.
async function eventList(idInQuery, play) {
    document.body.className = 'sheet';
    const deviceId = query.get('deviceId');
    const alarms = (await organisation()).alarms.filter(alarm => !deviceId || alarm.camera[idInQuery] === deviceId);
    const rows = alarms.map(alarm => [stillOf(alarm.camera), alarmName(alarm.type), alarm.camera.name, timeText(alarm.time),
        h('.row', button('play' + alarm.id, say('Play', '回放'), () => play(alarm)),
          button('save' + alarm.id, say('Save image', '保存图片'), () => download('/pages/stills/' + alarm.camera.deviceId, alarm.id + '.jpg')))]);
    show(rows.length ? table(['', say('Event', '事件'), say('Camera', '设备'), say('Time', '时间'), ''], rows)
                     : h('p.quiet', say('This camera has no recent events.', '该设备近期没有事件。')));
}

pages.events = () => eventList('deviceId', alarm => tell('EventListPlayVideoCallBack',
    {start_time: alarm.time, end_time: alarm.time + 20000, deviceId: alarm.camera.serialNumber, event_type: 1}));
pages.aiEvents = () => eventList('serialNumber', alarm => tell('EventSinglePlayVideoCallBackAi',
    {time: alarm.time, deviceId: alarm.camera.serialNumber, orgId: alarm.camera.branch}));

// A plain grid of longitudes and latitudes stands in for a map service.
const pinAt = (lon, lat, selector = '.pin') =>
    h(selector, {style: `left: ${(Number(lon) + 180) / 3.6}%; top: ${(90 - lat) / 1.8}%`});
const mapOf = branches => h('.map', {id: 'map'}, branches.map(branch =>
    Object.assign(pinAt(branch.longitude, branch.latitude), {title: branch.name})));

// Asks the client for the cameras of each branch. Only the client's own map module plays them.
pages.map = async () => {
    const data = await organisation();
    const list = h('');
    const mayPlay = query.has('rootStoreId');
    const listCameras = async branchId => {
        const {resultList} = await ask('GetDeviceList', {branchId}, 'SetDeviceList');
        list.replaceChildren(table([], resultList.map(({mac, onlineStatus, latitude, longitude}) => [
            h('', data.cameras.find(camera => camera.deviceId === mac).name, h('', h('small', `${latitude}, ${longitude}`))),
            stateOf(onlineStatus),
            mayPlay ? button(mac, say('Play', '播放'), () => send('PlayVideoFormMap', {deviceId: mac})) : ''])));
    };
    const choice = h('select', {onchange: () => listCameras(choice.value)}, data.branches
        .filter(branch => data.cameras.some(camera => camera.branch === branch.id))
        .map(branch => h('option', {value: branch.id}, branch.name)));
    await listCameras(choice.value);
    show(h('.columns', card(say('Branches', '分支机构'), mapOf(data.branches)), card(say('Cameras', '设备'), choice, list)));
};
