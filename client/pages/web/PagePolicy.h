#pragma once

// Lets the service's own pages call the client, and get its data. Others may only change their own window.
void applyPagePolicy();
