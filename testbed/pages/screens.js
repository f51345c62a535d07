// The big screens and the village's apps. Big screens use web messages.

const summary = data => figures([
    [say('Branches', '分支机构'), data.branches.length], [say('Cameras', '设备总数'), data.cameras.length],
    [say('Online', '在线设备'), data.cameras.filter(camera => camera.isOnline).length],
    [say('Recent alarms', '近期告警'), data.alarms.length]]);

function playAlarm(alarm) {
    send('EventListPlayVideoCallBack', {startTime: timeText(alarm.time), endTime: timeText(alarm.time + 20000),
        deviceId: alarm.camera.serialNumber, orgId: alarm.camera.branch, deviceName: alarm.camera.name, alarmType: 1});
}

async function bigScreen(title, isWanted, play = 'PlayVideo') {
    document.body.className = 'dark';
    const data = await organisation();
    const editor = {url: location.origin + '/smartSecurityWeb/countrysideConfig/', name: say('Screen editor', '模块编辑'),
                    appId: '', webViewType: 'webview2'};
    const alarms = data.alarms.slice(0, 8).map(alarm => [
        h('', alarmName(alarm.type) + ' · ' + alarm.camera.name, h('', h('small', timeText(alarm.time)))),
        h('.row', button('alarm' + alarm.id, say('Play', '回放'), () => playAlarm(alarm)))]);
    show(heading(title + ' · ' + data.name, button('edit', say('Edit', '编辑'), () => send('LoadUrl2Miniblink', editor)),
                 button('fullScreen', say('Full screen', '全屏'), () => send('FullScreen'))),
         summary(data),
         h('.columns', card(say('Click a camera to watch it', '点击设备查看实时画面'),
                            cameraTiles(data.cameras.filter(isWanted).slice(0, 18), camera => send(play, {deviceId: camera.deviceId}))),
           card(say('Latest alarms', '最新告警'), table([], alarms))));
}

pages.dataScreen = () => bigScreen(say('Data screen', '数据大屏'), hasVideo);
pages.partyScreen = () => bigScreen(say('Community screen', '党建大屏'), camera => hasVideo(camera) && camera.family === 0, 'PlayLiveVideo');
pages.fireScreen = () => bigScreen(say('Fire safety', '消防大屏'),
    camera => camera.isOnline && (camera.family >= 4 || camera.labels.includes(4) || camera.labels.includes(5)));

pages.overview = async () => {
    const data = await organisation();
    const rows = data.branches.map(branch =>
        [branch.name, branch.location, data.cameras.filter(camera => camera.branch === branch.id).length]);
    show(heading(data.name), summary(data),
         card(say('Branches', '分支机构'), table([say('Name', '名称'), say('Address', '地址'), say('Cameras', '设备数')], rows)));
};

pages.villageHome = async () => {
    const client = await fromClient('GetClientInfoData', {params: ['name', 'orgName']});
    const apps = [
        ['overview', 'chart', say('Overview', '乡村概况'), '601782161339963392', 'webview2'],
        ['scenery', 'camera', say('Scenery', '家乡风景'), '601783044802992128', 'miniblink'],
        ['contacts', 'people', say('Contacts', '通讯录'), '601781750306560000', 'miniblink'],
        ['map', 'map', say('Map', '电子地图'), '', 'webview2']];
    const tiles = apps.map(([id, icon, name, appId, webViewType]) => h('button.tile.app',
        {id, onclick: () => send('OpenUrlInNewTab', {url: location.origin + '/apps/' + id, name, appId, webViewType})},
        h('img', {src: `/pages/${icon}.png`}), name));
    show(heading(say(`Welcome, ${client.name}`, `${client.name}，您好`),
                 button('site', say('Web site', '官方网站'), () => send('OpenPage', {url: location.origin + '/home/'}))),
         card(client.orgName, h('.tiles', tiles)));
};

// Uses the global functions; its pop-up uses web messages.
pages.scenery = async () => {
    const {cameras} = await organisation();
    const open = camera => tell('OpenWebWidget',
        {url: location.origin + '/apps/still?deviceId=' + camera.deviceId, width: 525, height: 436, webType: 'webview2'});
    show(heading(say('Scenery', '家乡风景')), h('.card', cameraTiles(cameras.filter(hasVideo).slice(0, 16), open)));
};

pages.still = async () => {
    document.body.className = 'sheet';
    const camera = (await organisation()).cameras.find(camera => camera.deviceId === query.get('deviceId'));
    show(heading(camera.name, closeButton()), h('.tile', stillOf(camera)), h('p.quiet', camera.branchName));
};

// Lists the alarms that the client passes on.
pages.liveAlarms = async () => {
    const rows = table([say('Time', '时间'), say('Camera', '设备'), say('Type', '类型')], []);
    const names = {lift: say('E-bike in a lift', '电动车入梯'), throw: say('Thrown object', '高空抛物'),
                   family: say('Family care', '亲情看护'), suspect: say('Watch list', '关注人员'), white: say('Known person', '白名单人员')};
    onMessage('StoreKitchenAlarm', alarm =>
        rows.append(h('tr', [timeText(Date.now()), alarm.macName || '', names[alarm.type] || ''].map(cell => h('td', cell)))));
    const {computerId} = await ask('GetBmsParamsBrightKitchen', {}, 'SetBmsParamsBrightKitchen');
    show(summary(await organisation()), card(say('Alarms appear here as they are pushed', '推送的告警将实时显示在这里'), rows),
         h('small', say('This computer: ', '本机编号：') + computerId));
};
